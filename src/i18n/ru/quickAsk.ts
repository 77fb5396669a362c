/**
 * Russian texts for the quick question window, where a question can go to the current chat or
 * start a new conversation.
 */
export const quickAsk = {
  'quick_ask.placeholder': 'Спросите о чём угодно',
  'quick_ask.send': 'Отправить',
  'quick_ask.screenshot': 'Снимок экрана',
  'quick_ask.new_chat': 'Новый чат',
  'quick_ask.send_to_chat': 'Отправить в текущий чат',
  'quick_ask.start_new': 'Начать новый разговор',
};
