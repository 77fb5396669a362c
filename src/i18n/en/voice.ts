export const voice = {
  'voice.error.microphone_denied': 'Microphone denied',
  'voice.error.api_key_required': 'Api key required',
} as const;
