/**
 * Japanese wording for the desktop quick-ask box, including its message for a failed send.
 */
export const desktopZibbo = {
  'desktop_zibbo.quick_ask.prompt': '何かお手伝いしましょうか？',
  'desktop_zibbo.quick_ask.placeholder': '何でも聞いてください…',
  'desktop_zibbo.quick_ask.send': 'Quorvanel に質問',
  'desktop_zibbo.quick_ask.error': '送信できませんでした。もう一度お試しください。',
};
