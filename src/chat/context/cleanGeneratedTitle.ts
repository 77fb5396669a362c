/*
 * Reduces a model's reply to its first line with text, strips that line step by step, and shortens
 * the result.
 */
import { shorten } from './shorten';

const TITLE_MAX_CHARS = 50;

const QUOTE_PAIRS = ['""', "''", '「」', '『』'];

/** Extracts the title from a model's reply, without thoughts, quotes, labels or Markdown. */
export function cleanGeneratedTitle(answer: string): string {
  const firstLine =
    answer
      .replace(/^\s*<think>.*?(<\/think>|$)/s, '')
      .split('\n')
      .map((line) => line.trim())
      .find(Boolean) ?? '';
  // Quotes around the whole line go before the label does, so quotes that follow a label stay.
  const title = withoutQuotes(firstLine)
    .trim()
    .replace(/^(?:title|标题|タイトル|제목)\s*[:：]\s*/i, '')
    .replace(/^[-*#\s]+/, '')
    .replace(/\*\*|`/g, '')
    .replace(/\s+/g, ' ')
    .trim()
    .replace(/[。．.!?！？：:;；,，、]+$/, '');
  return shorten(title, TITLE_MAX_CHARS);
}

function withoutQuotes(line: string): string {
  // Without the length check, a lone quotation mark would count as both ends of a pair.
  const isQuoted = QUOTE_PAIRS.some((pair) => line.length >= 2 && pair === line.slice(0, 1) + line.slice(-1));
  return isQuoted ? line.slice(1, -1) : line;
}
