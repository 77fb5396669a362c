/**
 * Korean errors for voice input, each with its remedy: allow the microphone, add an xAI or OpenAI
 * key, or connect a microphone.
 */
export const voice = {
  'voice.error.microphone_denied': '마이크 접근이 차단되어 있습니다. 시스템 설정에서 허용한 후 다시 시도하세요.',
  'voice.error.api_key_required': '음성 입력에는 API 키가 필요합니다. 설정에서 xAI 또는 OpenAI 키를 추가하세요.',
  'voice.error.no_microphone': '마이크를 찾을 수 없습니다. 마이크를 연결한 후 다시 시도하세요.',
};
