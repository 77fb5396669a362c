/**
 * Errors that keep voice input from starting, each with the step that helps: allow the microphone,
 * add a key or connect a device.
 */
export const voice = {
  'voice.error.microphone_denied': 'Microphone access is blocked. Allow it in your system settings, then try again.',
  'voice.error.api_key_required': 'Voice input needs an API key. Add your xAI or OpenAI key in Settings.',
  'voice.error.no_microphone': 'No microphone was found. Connect one, then try again.',
} as const;
