/**
 * Japanese errors for voice input, each naming the remedy: allow the microphone in system
 * settings, add an xAI or OpenAI key, or connect a microphone.
 */
export const voice = {
  'voice.error.microphone_denied':
    'マイクへのアクセスが許可されていません。システム設定で許可してから、もう一度お試しください。',
  'voice.error.api_key_required': '音声入力にはAPIキーが必要です。設定で xAI または OpenAI のキーを追加してください。',
  'voice.error.no_microphone': 'マイクが見つかりません。接続してから、もう一度お試しください。',
};
