/**
 * Simplified Chinese texts for pasted content shown as a chip and in a viewer. 12 lines and 340
 * characters give "12 行 · 340 个字符". The separator must not become " | ", which `pluralForm` would
 * take as a border between plural forms.
 */
export const pastedContent = {
  'pasted_content.chip.origin': '已粘贴',
  'pasted_content.chip.remove': '移除粘贴的内容',
  'pasted_content.chip.info': '{lines} 行 · {chars} 个字符',
  'pasted_content.chip.chars_only': '{chars} 个字符',
  'pasted_content.viewer.title': '粘贴的内容',
  'pasted_content.viewer.copied': '已复制！',
  'pasted_content.viewer.copy': '复制',
};
