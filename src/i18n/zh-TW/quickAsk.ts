/**
 * Labels the quick question window's actions, which distinguish the current conversation from a
 * new one.
 */
export const quickAsk = {
  'quick_ask.placeholder': '問我任何問題',
  'quick_ask.send': '傳送',
  'quick_ask.screenshot': '螢幕截圖',
  'quick_ask.new_chat': '新對話',
  'quick_ask.send_to_chat': '傳送到目前的對話',
  'quick_ask.start_new': '開始新對話',
};
