/**
 * Texts of the quick-ask window, which can send a question to the current chat or start a new
 * conversation with it.
 */
export const quickAsk = {
  'quick_ask.placeholder': 'Ask anything',
  'quick_ask.send': 'Send',
  'quick_ask.screenshot': 'Screenshot',
  'quick_ask.new_chat': 'New Chat',
  'quick_ask.send_to_chat': 'Send to current chat',
  'quick_ask.start_new': 'Start new conversation',
} as const;
