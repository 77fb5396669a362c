import { defineLanguageFacet, HighlightStyle, Language, syntaxHighlighting } from '@codemirror/language';
import type { Extension } from '@codemirror/state';
import { tags } from '@lezer/highlight';
import { parser, Strikethrough } from '@lezer/markdown';

const markdown = new Language(defineLanguageFacet(), parser.configure([Strikethrough]), [], 'markdown');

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
