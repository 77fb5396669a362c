/**
 * French notification texts for a finished or failed reply; empty_preview words the case without
 * preview text to show.
 */
export const notification = {
  'notification.response_complete.title': 'Nouvelle réponse',
  'notification.response_complete.empty_preview': 'La réponse est prête — cliquez pour la voir.',
  'notification.response_error.title': 'Échec de la réponse',
  'notification.response_error.body': "Une erreur s'est produite pendant la génération de la réponse",
};
