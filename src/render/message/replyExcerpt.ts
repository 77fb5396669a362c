/** Enough for any excerpt, also when the reply begins with code. */
const READ_CHARS = 20_000;
/** Characters that no text uses stand in for formulas while the text is cut. */
const FIRST_PLACEHOLDER = 0xe000;

/** The beginning of a reply as one line of plain text. Formulas stay formulas, and count as one character. */
export function replyExcerpt(content: string, maxChars: number): string {
  const formulas: string[] = [];
  const text = content
    .slice(0, READ_CHARS)
    .replace(/```[\s\S]*?(?:```|$)|`[^`\n]*`|!\[[^\]\n]*\]\([^)\n]*\)/g, ' ')
    .replace(/\\\[([\s\S]*?)\\\]|\\\(([\s\S]*?)\\\)|\$\$([\s\S]*?)\$\$|\$([^$\n]+)\$/g, (_, ...sources) => {
      const source: string = sources.slice(0, 4).find((it) => it !== undefined) ?? '';
      formulas.push(`\\(${source.replace(/\s+/g, ' ').trim()}\\)`);
      return String.fromCharCode(FIRST_PLACEHOLDER + formulas.length - 1);
    })
    .replace(/\[([^\]\n]*)\]\([^)\n]*\)/g, '$1')
    .replace(/^#{1,6}\s+/gm, '')
    .replace(/^\s*[>*+-]\s+/gm, '')
    .replace(/([*_~]{1,3})([^*_~\n]+)[*_~]{1,3}/g, '$2')
    .replaceAll('|', ' ')
    .replace(/\s+/g, ' ')
    .trim();

  const characters = Array.from(text);
  const excerpt = characters.length > maxChars ? `${characters.slice(0, maxChars).join('').trimEnd()}…` : text;
  return excerpt.replace(
    /[\ue000-\uf8ff]/g,
    (placeholder) => formulas[placeholder.charCodeAt(0) - FIRST_PLACEHOLDER] ?? '',
  );
}

/** Characters of scripts that write no spaces between words count as one word each. */
export function countReplyWords(text: string): number {
  const wide = /[\u4e00-\u9fff\u3040-\u30ff\uac00-\ud7af]/g;
  const wideCount = text.match(wide)?.length ?? 0;
  return wideCount + (text.replace(wide, ' ').match(/\S+/g)?.length ?? 0);
}
