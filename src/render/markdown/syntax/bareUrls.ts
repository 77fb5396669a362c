// White space, quotes, marks of Markdown and full-width punctuation end an address; a comma only before the next one,
// and a single quote only where a word ends.
const END =
  /[\s<>"“”„«»|`\\、。〈-】〔-〟！（），．：；？［］｛｝…]|\*\*|~~|&(?:lt|gt|quot);|,(?=https?:\/\/)|'(?!\w)|[()[\]{}]/giu;
/** Scripts without spaces go on right behind the name of a site. */
const SITE_BEFORE_CJK = /^https?:\/\/[\w.-]+\.[a-z]{2,}(?=[\u3040-\u30ff\u3400-\u9fff\uac00-\ud7af])/i;
const SENTENCE_MARKS = new Set(".,!?;:'*_~‘’");

/** Where the address ends that begins at `start` with its scheme. Brackets belong to it in pairs. */
export function findUrlEnd(text: string, start: number): number {
  const site = SITE_BEFORE_CJK.exec(text.slice(start, start + 300));
  if (site) return start + site[0].length;
  const open: string[] = [];
  let end = text.length;
  END.lastIndex = start;
  for (let match = END.exec(text); match; match = END.exec(text)) {
    const closer = { '(': ')', '[': ']', '{': '}' }[match[0]];
    if (closer) open.push(closer);
    else if (match[0] !== open.pop()) {
      end = match.index;
      break;
    }
  }
  while (SENTENCE_MARKS.has(text.charAt(end - 1)) || /[([{]/.test(text.charAt(end - 1))) end -= 1;
  return end;
}
