/**
 * Russian paging labels; {current} and {total} are filled in with page numbers.
 */
export const pagination = {
  'pagination.previous': 'Назад',
  'pagination.next': 'Далее',
  'pagination.page_of': 'Страница {current} из {total}',
};
