/**
 * Russian notification texts for a finished or failed response, including the line used when there
 * is no preview to show.
 */
export const notification = {
  'notification.response_complete.title': 'Новый ответ',
  'notification.response_complete.empty_preview': 'Ответ готов — нажмите, чтобы посмотреть.',
  'notification.response_error.title': 'Не удалось получить ответ',
  'notification.response_error.body': 'При создании ответа произошла ошибка',
};
