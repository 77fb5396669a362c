/**
 * Simplified Chinese page controls. Page 2 of 5 reads "第 2 / 5 页".
 */
export const pagination = {
  'pagination.previous': '上一页',
  'pagination.next': '下一页',
  'pagination.page_of': '第 {current} / {total} 页',
};
