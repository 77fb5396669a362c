export const pagination = {
  'pagination.previous': 'Previous',
  'pagination.next': 'Next',
  'pagination.page_of': 'Page of {current} {total}',
} as const;
