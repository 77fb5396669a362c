/**
 * Japanese texts for pasted content, shown as a small chip and in a viewer. The chip has two size
 * forms: info gives lines and characters, while chars_only leaves out the line count.
 */
export const pastedContent = {
  'pasted_content.chip.origin': '貼り付け',
  'pasted_content.chip.remove': '貼り付けた内容を削除',
  'pasted_content.chip.info': '{lines}行 · {chars}文字',
  'pasted_content.chip.chars_only': '{chars}文字',
  'pasted_content.viewer.title': '貼り付けた内容',
  'pasted_content.viewer.copied': 'コピーしました！',
  'pasted_content.viewer.copy': 'コピー',
};
