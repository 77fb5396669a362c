/**
 * Titles and bodies for notifications about a finished or failed response; `empty_preview` stands
 * in where a finished response has no preview text to show.
 */
export const notification = {
  'notification.response_complete.title': 'New response',
  'notification.response_complete.empty_preview': 'The response is ready — tap to view.',
  'notification.response_error.title': 'Response failed',
  'notification.response_error.body': 'An error occurred while generating the response',
} as const;
