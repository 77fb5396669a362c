/**
 * German error messages for voice input, covering blocked microphone access, a missing API key and
 * no microphone. Besides the cause, they name the user's next step, so a new message should do the
 * same.
 */
export const voice = {
  'voice.error.microphone_denied':
    'Der Zugriff auf das Mikrofon ist gesperrt. Erlaube ihn in den Systemeinstellungen und versuche es erneut.',
  'voice.error.api_key_required':
    'Die Spracheingabe braucht einen API-Schlüssel. Füge in den Einstellungen deinen Schlüssel von xAI oder OpenAI hinzu.',
  'voice.error.no_microphone': 'Es wurde kein Mikrofon gefunden. Schließe eines an und versuche es erneut.',
};
