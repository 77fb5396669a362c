/**
 * French paging labels; current 2 and total 5 give "Page 2 sur 5".
 */
export const pagination = {
  'pagination.previous': 'Précédent',
  'pagination.next': 'Suivant',
  'pagination.page_of': 'Page {current} sur {total}',
};
