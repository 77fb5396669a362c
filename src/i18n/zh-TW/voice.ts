/**
 * Tells the user in Traditional Chinese what to do when voice input can't start.
 */
export const voice = {
  'voice.error.microphone_denied': '無法使用麥克風。請在系統設定中允許存取，然後重試。',
  'voice.error.api_key_required': '語音輸入需要 API 金鑰。請在設定中新增您的 xAI 或 OpenAI 金鑰。',
  'voice.error.no_microphone': '找不到麥克風。請連接麥克風，然後重試。',
};
