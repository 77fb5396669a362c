/**
 * Simplified Chinese errors for voice input, each with the step that solves the problem.
 */
export const voice = {
  'voice.error.microphone_denied': '无法使用麦克风。请在系统设置中允许访问，然后重试。',
  'voice.error.api_key_required': '语音输入需要 API 密钥。请在设置中添加您的 xAI 或 OpenAI 密钥。',
  'voice.error.no_microphone': '未找到麦克风。请连接麦克风，然后重试。',
};
