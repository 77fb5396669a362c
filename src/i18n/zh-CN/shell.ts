/**
 * Simplified Chinese names for the product areas. The messages area has no text here because the
 * catalogue lists it as left in English.
 */
export const shell = {
  'shell.area.label': '产品区域',
  'shell.area.home': '首页',
  'shell.area.notes': '笔记',
  'shell.area.read': '阅读',
};
