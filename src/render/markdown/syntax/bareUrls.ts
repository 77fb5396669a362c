// White space, quotes, Markdown marks and full-width punctuation end a URL. A comma ends it only before another URL,
// and a single quote only at the end of a word.
const END =
  /[\s<>"“”„«»|`\\、。〈-】〔-〟！（），．：；？［］｛｝…]|\*\*|~~|&(?:lt|gt|quot);|,(?=https?:\/\/)|'(?!\w)|[()[\]{}]/giu;
/** In scripts without spaces, text can directly follow the name of a site. */
const SITE_BEFORE_CJK = /^https?:\/\/[\w.-]+\.[a-z]{2,}(?=[\u3040-\u30ff\u3400-\u9fff\uac00-\ud7af])/i;
const SENTENCE_MARKS = new Set(".,!?;:'*_~‘’");

/** Returns the end of the URL that begins at `start` with its scheme. Brackets belong to it only in pairs. */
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
