/**
 * Simplified Chinese texts for quick questions, which can go to the current conversation or start
 * a new one.
 */
export const quickAsk = {
  'quick_ask.placeholder': '问我任何问题',
  'quick_ask.send': '发送',
  'quick_ask.screenshot': '截图',
  'quick_ask.new_chat': '新对话',
  'quick_ask.send_to_chat': '发送到当前对话',
  'quick_ask.start_new': '开始新对话',
};
