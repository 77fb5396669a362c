/**
 * French voice input errors, each naming the remedy: allow the microphone, add a key, or plug in a
 * microphone.
 */
export const voice = {
  'voice.error.microphone_denied':
    'L’accès au micro est bloqué. Autorisez-le dans les paramètres du système, puis réessayez.',
  'voice.error.api_key_required':
    'La saisie vocale nécessite une clé API. Ajoutez votre clé xAI ou OpenAI dans les paramètres.',
  'voice.error.no_microphone': 'Aucun micro n’a été trouvé. Branchez-en un, puis réessayez.',
};
