/**
 * Japanese texts for the quick question box, which keeps sending to the current chat apart from
 * starting a new conversation.
 */
export const quickAsk = {
  'quick_ask.placeholder': '何でも聞いてください',
  'quick_ask.send': '送信',
  'quick_ask.screenshot': 'スクリーンショット',
  'quick_ask.new_chat': '新しい会話',
  'quick_ask.send_to_chat': '現在のチャットに送信',
  'quick_ask.start_new': '新しい会話を開始',
};
