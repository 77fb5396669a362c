const MAX_CODE_POINTS = 16;
const KEYCAP = '[0-9#*]\\uFE0F?\\u20E3';
const FLAG = '[\\u{1F1E6}-\\u{1F1FF}]{2}';
const PICTURE = '\\p{Extended_Pictographic}\\uFE0F?\\p{Emoji_Modifier}?';
const HOLDS_EMOJI = new RegExp(`\\p{Extended_Pictographic}|${FLAG}|${KEYCAP}`, 'u');
const ONE_EMOJI = new RegExp(`^(?:${FLAG}|${KEYCAP}|${PICTURE}(?:\\u200D${PICTURE})*)$`, 'u');

/** Whether the text is one emoji as people see it, however many code points it has. */
export function isSingleEmojiReaction(text: string): boolean {
  if (!text || /\s/u.test(text) || [...text].length > MAX_CODE_POINTS || !HOLDS_EMOJI.test(text)) return false;
  if (!Intl.Segmenter) return ONE_EMOJI.test(text);
  return [...new Intl.Segmenter(undefined, { granularity: 'grapheme' }).segment(text)].length === 1;
}
