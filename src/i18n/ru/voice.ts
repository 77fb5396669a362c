/**
 * Tells Russian users why voice input can't start and what to do: allow the microphone, add a key
 * or connect a device.
 */
export const voice = {
  'voice.error.microphone_denied': 'Доступ к микрофону закрыт. Разрешите его в параметрах системы и повторите.',
  'voice.error.api_key_required': 'Для голосового ввода нужен API-ключ. Добавьте ключ xAI или OpenAI в настройках.',
  'voice.error.no_microphone': 'Микрофон не найден. Подключите его и повторите.',
};
