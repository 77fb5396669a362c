/** Only marks: the next characters decide whether they begin an item, a title, a table, a rule or a word. */
const MARKS = /^[\s>]*(?:\d{1,9}[.)]?|[-+*]\s+\[[ xX]?\]?|\\?\[?|[\s|:=_*~$`#+-]*)\s*$/;
/** The name of the language is still being written. */
const FENCE_OPENING = /^[\s>]*(?:(?:[-+*]|\d{1,9}[.)])\s+)?(?:`{3,}[^`]*|~{3,}.*)$/;

/** Leaves out the last line of a growing text while it may become anything. */
export function withoutUnfinishedLine(source: string): string {
  const lineStart = source.lastIndexOf('\n') + 1;
  const line = source.slice(lineStart);
  return line.length < 100 && (MARKS.test(line) || FENCE_OPENING.test(line)) ? source.slice(0, lineStart) : source;
}
