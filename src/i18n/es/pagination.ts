/**
 * Spanish pagination texts; `{current}` and `{total}` must keep their names when translated.
 */
export const pagination = {
  'pagination.previous': 'Anterior',
  'pagination.next': 'Siguiente',
  'pagination.page_of': 'Página {current} de {total}',
};
