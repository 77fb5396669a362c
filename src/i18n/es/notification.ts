/**
 * Spanish notification texts for a finished or failed response; `empty_preview` is a body for when
 * there is no preview text.
 */
export const notification = {
  'notification.response_complete.title': 'Nueva respuesta',
  'notification.response_complete.empty_preview': 'La respuesta está lista: toca para verla.',
  'notification.response_error.title': 'Error en la respuesta',
  'notification.response_error.body': 'Se produjo un error al generar la respuesta',
};
