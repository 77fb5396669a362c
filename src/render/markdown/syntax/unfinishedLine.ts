const LONGEST_MARKS = 100;

/** Only marks: the next characters decide whether they begin an item, a title, a table, a rule or a word. */
const MARKS = /^[\s>]*(?:\d{1,9}[.)]?|[-+*]\s+\[[ xX]?\]?|\\?\[?|[\s|:=_*~$`#+-]*)\s*$/;
/** The name of the language is still being written. */
const FENCE_OPENING = /^[\s>]*(?:(?:[-+*]|\d{1,9}[.)])\s+)?(?:`{3,}[^`]*|~{3,}.*)$/;

const ENVIRONMENT_OPENING = /^[\s>]*\\b[a-z]{0,4}(?:\{[a-zA-Z]*\*?)?$/;

/** What follows a fence line decides whether it ended one or began one. */
const FENCE_LINE = /(?:^|\n)[\s>]*(?:`{3,}|~{3,})[^\S\n]*\n$/;

/** A number alone on its line. It may be the whole answer. */
const NUMBER = /^[\s>]*(\d+)[.)]?\s*$/;

/** Leaves out the last line while it may become anything, or says nothing where the text ended. */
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
