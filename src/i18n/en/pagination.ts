/**
 * Labels for paging through a list; `current` 2 and `total` 7 give 'Page 2 of 7'.
 */
export const pagination = {
  'pagination.previous': 'Previous',
  'pagination.next': 'Next',
  'pagination.page_of': 'Page {current} of {total}',
} as const;
