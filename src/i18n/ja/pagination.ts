/**
 * Japanese paging labels; page_of puts the current page before the total, so page 2 of 5 reads "2
 * / 5 ページ".
 */
export const pagination = {
  'pagination.previous': '前へ',
  'pagination.next': '次へ',
  'pagination.page_of': '{current} / {total} ページ',
};
