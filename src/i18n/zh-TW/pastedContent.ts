/**
 * Describes pasted text in Traditional Chinese. The chip has two size texts: `info` needs
 * `{lines}` and `{chars}`, `chars_only` just `{chars}`.
 */
export const pastedContent = {
  'pasted_content.chip.origin': '已貼上',
  'pasted_content.chip.remove': '移除貼上的內容',
  'pasted_content.chip.info': '{lines} 行 · {chars} 個字元',
  'pasted_content.chip.chars_only': '{chars} 個字元',
  'pasted_content.viewer.title': '貼上的內容',
  'pasted_content.viewer.copied': '已複製！',
  'pasted_content.viewer.copy': '複製',
};
