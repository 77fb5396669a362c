/**
 * Korean paging labels; page_of puts the current page first, so page 2 of 5 reads "2 / 5 페이지".
 */
export const pagination = {
  'pagination.previous': '이전',
  'pagination.next': '다음',
  'pagination.page_of': '{current} / {total} 페이지',
};
