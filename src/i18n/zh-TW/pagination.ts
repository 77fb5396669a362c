/**
 * Labels page navigation in Traditional Chinese; `{current}` and `{total}` are filled in later.
 */
export const pagination = {
  'pagination.previous': '上一頁',
  'pagination.next': '下一頁',
  'pagination.page_of': '第 {current} / {total} 頁',
};
