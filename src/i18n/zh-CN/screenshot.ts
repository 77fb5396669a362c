/**
 * Simplified Chinese texts for taking and marking up a screenshot. The Esc key is written into the
 * hint, while the key for copying a colour comes in through `{shortcut}`. Confirm and cancel each
 * have two keys with equal texts, so a new wording has to be made in both.
 */
export const screenshot = {
  'screenshot.hint': '拖动以选择区域 · 按 Esc 取消',
  'screenshot.confirm': '确认',
  'screenshot.cancel': '取消',
  'screenshot.tool.rectangle': '矩形',
  'screenshot.tool.text': '文字',
  'screenshot.tool.undo': '撤销',
  'screenshot.tool.redo': '重做',
  'screenshot.tool.download': '保存到文件',
  'screenshot.tool.cancel': '取消',
  'screenshot.tool.confirm': '确认',
  'screenshot.loupe.copy_color_hint': '按 {shortcut} 复制颜色',
  'screenshot.loupe.copied': '颜色已复制',
};
