/**
 * Names the product areas, and the switch between them, in Traditional Chinese.
 */
export const shell = {
  'shell.area.label': '產品區域',
  'shell.area.home': '首頁',
  'shell.area.notes': '筆記',
  'shell.area.read': '閱讀',
};
