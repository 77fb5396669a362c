/**
 * Korean texts for pasted content in its chip and viewer. With 12 lines and 340 characters, info
 * reads "12줄 · 340자", while chars_only gives just "340자".
 */
export const pastedContent = {
  'pasted_content.chip.origin': '붙여넣음',
  'pasted_content.chip.remove': '붙여넣은 내용 제거',
  'pasted_content.chip.info': '{lines}줄 · {chars}자',
  'pasted_content.chip.chars_only': '{chars}자',
  'pasted_content.viewer.title': '붙여넣은 내용',
  'pasted_content.viewer.copied': '복사됨!',
  'pasted_content.viewer.copy': '복사',
};
