const LONGEST_MARKS = 100;

/**
 * A line with only marks. The next characters decide whether they begin an item, a heading, a table, a rule or a word.
 */
const MARKS = /^[\s>]*(?:\d{1,9}[.)]?|[-+*]\s+\[[ xX]?\]?|\\?\[?|[\s|:=_*~$`#+-]*\\?)\s*$/;
/** An opening fence, whose language may still be incomplete. */
const FENCE_OPENING = /^[\s>]*(?:(?:[-+*]|\d{1,9}[.)])\s+)?(?:`{3,}[^`]*|~{3,}.*)$/;

const ENVIRONMENT_OPENING = /^[\s>]*\\b[a-z]{0,4}(?:\{[a-zA-Z]*\*?)?$/;

/** A fence at the end of the text. What follows decides whether it closes a code block or opens one. */
const FENCE_LINE = /(?:^|\n)[\s>]*(?:`{3,}|~{3,})[^\S\n]*\n$/;

/** A number alone on its line, which may be the whole answer. */
const NUMBER = /^[\s>]*(\d+)[.)]?\s*$/;

/** Removes the last line while it may still become anything, or if it means nothing because the text ended there. */
export function withoutUnfinishedLine(source: string, isGrowing: boolean): string {
  const fence = FENCE_LINE.exec(source.slice(-LONGEST_MARKS));
  if (fence) return source.slice(0, source.length - fence[0].length + 1);
  const lineStart = source.lastIndexOf('\n') + 1;
  const line = source.slice(lineStart);
  if (line.length >= LONGEST_MARKS) return source;
  if (![MARKS, FENCE_OPENING, ENVIRONMENT_OPENING].some((unfinished) => unfinished.test(line))) return source;
  const above = source.slice(0, lineStart);
  const number = isGrowing ? undefined : NUMBER.exec(line)?.[1];
  return number === undefined || beginsNextItem(Number(number), above) ? above : source;
}

function beginsNextItem(number: number, above: string): boolean {
  return new RegExp(`^[\\s>]*${number - 1}[.)] `, 'm').test(above);
}
