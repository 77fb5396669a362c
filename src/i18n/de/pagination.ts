/**
 * German labels for paging through results. Both numbers are slots, so page 2 of 5 reads "Seite 2
 * von 5".
 */
export const pagination = {
  'pagination.previous': 'Zurück',
  'pagination.next': 'Weiter',
  'pagination.page_of': 'Seite {current} von {total}',
};
