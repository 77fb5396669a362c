const LONGEST_MARKS = 100;

/** Only marks: the next characters decide whether they begin an item, a title, a table, a rule or a word. */
const MARKS = /^[\s>]*(?:\d{1,9}[.)]?|[-+*]\s+\[[ xX]?\]?|\\?\[?|[\s|:=_*~$`#+-]*)\s*$/;
/** The name of the language is still being written. */
const FENCE_OPENING = /^[\s>]*(?:(?:[-+*]|\d{1,9}[.)])\s+)?(?:`{3,}[^`]*|~{3,}.*)$/;

const ENVIRONMENT_OPENING = /^[\s>]*\\b[a-z]{0,4}(?:\{[a-zA-Z]*\*?)?$/;

/** What follows a fence line decides whether it ended one or began one. */
const FENCE_LINE = /(?:^|\n)[\s>]*(?:`{3,}|~{3,})[^\S\n]*\n$/;

/** Leaves out the last line of a growing text while it may become anything. */
export function withoutUnfinishedLine(source: string): string {
  const fence = FENCE_LINE.exec(source.slice(-LONGEST_MARKS));
  if (fence) return source.slice(0, source.length - fence[0].length + 1);
  const lineStart = source.lastIndexOf('\n') + 1;
  const line = source.slice(lineStart);
  return line.length < LONGEST_MARKS &&
    [MARKS, FENCE_OPENING, ENVIRONMENT_OPENING].some((unfinished) => unfinished.test(line))
    ? source.slice(0, lineStart)
    : source;
}
