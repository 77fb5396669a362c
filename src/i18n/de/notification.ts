/**
 * German titles and bodies for notifications about a finished or failed answer. 'empty_preview' is
 * worded to stand in when there is no answer text to preview, and it invites a click instead.
 */
export const notification = {
  'notification.response_complete.title': 'Neue Antwort',
  'notification.response_complete.empty_preview': 'Die Antwort ist fertig – zum Ansehen klicken.',
  'notification.response_error.title': 'Antwort fehlgeschlagen',
  'notification.response_error.body': 'Beim Erstellen der Antwort ist ein Fehler aufgetreten',
};
