/**
 * Names the three tabs of the right panel in Traditional Chinese.
 */
export const rightPanel = {
  'right_panel.tab.info': '資訊',
  'right_panel.tab.files': '檔案',
  'right_panel.tab.outline': '大綱',
};
