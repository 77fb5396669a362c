/**
 * Simplified Chinese names for the tabs of the right panel.
 */
export const rightPanel = {
  'right_panel.tab.info': '信息',
  'right_panel.tab.files': '文件',
  'right_panel.tab.outline': '大纲',
};
