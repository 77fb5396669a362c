/**
 * Spanish errors for voice input. Each one names its remedy: allow the microphone in the system
 * settings, add an API key, or connect a microphone.
 */
export const voice = {
  'voice.error.microphone_denied':
    'El acceso al micrófono está bloqueado. Permítelo en la configuración del sistema e inténtalo de nuevo.',
  'voice.error.api_key_required':
    'La entrada de voz necesita una clave de API. Añade tu clave de xAI u OpenAI en Configuración.',
  'voice.error.no_microphone': 'No se ha encontrado ningún micrófono. Conecta uno e inténtalo de nuevo.',
};
