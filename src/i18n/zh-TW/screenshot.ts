/**
 * Labels the screenshot tools in Traditional Chinese. Confirm and cancel exist both directly under
 * `screenshot.` and under `screenshot.tool.`, so a new wording has to be made in both places.
 */
export const screenshot = {
  'screenshot.hint': '拖曳以選擇區域 · 按 Esc 取消',
  'screenshot.confirm': '確認',
  'screenshot.cancel': '取消',
  'screenshot.tool.rectangle': '矩形',
  'screenshot.tool.text': '文字',
  'screenshot.tool.undo': '復原',
  'screenshot.tool.redo': '重做',
  'screenshot.tool.download': '儲存到檔案',
  'screenshot.tool.cancel': '取消',
  'screenshot.tool.confirm': '確認',
  'screenshot.loupe.copy_color_hint': '按 {shortcut} 複製顏色',
  'screenshot.loupe.copied': '顏色已複製',
};
