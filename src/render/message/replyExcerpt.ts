import { completeMarkdownOptions } from '../markdown/markdownOptions';
import { renderBlock } from '../markdown/renderBlock';
import { prepareMarkdownSource } from '../markdown/syntax/markdownSource';
import { readBlocks } from '../markdown/syntax/readBlocks';

/** Enough for any excerpt, even if the reply begins with code. */
const READ_CHARS = 20_000;

const SETTINGS = completeMarkdownOptions({});
const INLINE_TAG = /<\/?(?:a|bdi|code|del|em|span|strong|sub|sup)\b[^>]*>/g;
/** Removed: code blocks and images with their content, which say nothing in a line of text, and all other tags. */
const LEFT_OUT = /<(pre|button)[\s\S]*?<\/\1>|<[^>]*>/g;

/**
 * Returns the beginning of a reply as one line of text without formatting. The result is Markdown, so that formulas are
 * still typeset. A formula counts as one character.
 */
export function replyExcerpt(content: string, maxChars: number): string {
  const formulas: string[] = [];
  const context = {
    settings: SETTINGS,
    fenceIndexBase: 0,
    growing: null,
    isRightToLeft: false,
    definitions: new Map(),
    addCode() {},
    renderMath(source: string) {
      formulas.push(`\\(${source.replace(/\s+/g, ' ').trim()}\\)`);
      return '\0';
    },
  };
  const { blocks } = readBlocks(prepareMarkdownSource(content.slice(0, READ_CHARS)));
  const html = blocks.map((block) => renderBlock(block, context)).join(' ');
  const text = html.replace(INLINE_TAG, '').replace(LEFT_OUT, ' ').replace(/\s+/g, ' ').trim();

  const characters = text.match(/&[a-z\d#]+;|[\s\S]/giu) ?? [];
  const isCut = characters.length > maxChars;
  const excerpt = characters
    .slice(0, maxChars)
    .map((character) => (character === '\0' ? (formulas.shift() ?? '') : escapeMarkdown(character)))
    .join('')
    // The summary is a single button, in which a link couldn't be opened.
    .replaceAll('://', '\\://');
  // At the beginning of the line, these characters would make it a list or a heading.
  const line = excerpt.replace(/^(?:[#+=|>-]|\d+(?=[.)]))/, (mark) => (/\d/.test(mark) ? `${mark}\\` : `\\${mark}`));
  return isCut ? `${line.trimEnd()}…` : line;
}

/** Takes a character of escaped HTML, and escapes it for Markdown. Other entities are also valid in Markdown. */
function escapeMarkdown(character: string): string {
  const plain = { '&amp;': '&', '&lt;': '<', '&gt;': '>', '&quot;': '"' }[character] ?? character;
  return /^[\\`*_~$[\]<&]$/.test(plain) ? `\\${plain}` : plain;
}

/** Counts the words of a text. In scripts without spaces between words, each character counts as one. */
export function countReplyWords(text: string): number {
  const wide = /[\u4e00-\u9fff\u3040-\u30ff\uac00-\ud7af]/g;
  const wideCount = text.match(wide)?.length ?? 0;
  return wideCount + (text.replace(wide, ' ').match(/\S+/g)?.length ?? 0);
}
