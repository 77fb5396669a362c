import { defineLanguageFacet, HighlightStyle, Language, syntaxHighlighting } from '@codemirror/language';
import type { Extension } from '@codemirror/state';
import { tags } from '@lezer/highlight';
import { type MarkdownConfig, parser, Strikethrough } from '@lezer/markdown';
import { readMarksInCode } from '../../foundation/text/marksInCode';

const ASTERISK = 42;
const UNDERSCORE = 95;

/** Skips marks that belong to words or code, as in `COUNT(*) or SUM(*)`. */
const marksInCode: MarkdownConfig = {
  parseInline: [
    {
      name: 'MarksInCode',
      before: 'Emphasis',
      parse(context, next, start) {
        if (next !== ASTERISK && next !== UNDERSCORE) return -1;
        let end = start + 1;
        while (context.char(end) === next) end += 1;
        const { mayOpen, mayClose } = readMarksInCode(context.text, start - context.offset, end - context.offset);
        return mayOpen || mayClose ? -1 : end;
      },
    },
  ],
};

const markdown = new Language(defineLanguageFacet(), parser.configure([Strikethrough, marksInCode]), [], 'markdown');

/** Styles emphasis and code, but keeps all typed characters visible. */
export const markdownLooks = syntaxHighlighting(
  HighlightStyle.define([
    { tag: [tags.heading, tags.strong], fontWeight: 'var(--fw-strong)' },
    { tag: tags.emphasis, fontStyle: 'italic' },
    { tag: tags.strikethrough, textDecoration: 'line-through' },
    { tag: tags.monospace, fontFamily: 'var(--font-mono)', fontSize: '0.92em' },
    { tag: [tags.processingInstruction, tags.url, tags.labelName], color: 'var(--text-tertiary)' },
  ]),
);

export const markdownHighlighting: Extension = [markdown, markdownLooks];
