/**
 * Korean texts for the quick question box, with separate labels for sending to the current chat
 * and starting a new conversation.
 */
export const quickAsk = {
  'quick_ask.placeholder': '무엇이든 물어보세요',
  'quick_ask.send': '보내기',
  'quick_ask.screenshot': '스크린샷',
  'quick_ask.new_chat': '새 대화',
  'quick_ask.send_to_chat': '현재 채팅으로 보내기',
  'quick_ask.start_new': '새 대화 시작',
};
