/**
 * Supplies the Traditional Chinese texts of a small question box, including its send error.
 */
export const desktopZibbo = {
  'desktop_zibbo.quick_ask.prompt': '有什麼我能幫你的嗎？',
  'desktop_zibbo.quick_ask.placeholder': '問我任何問題…',
  'desktop_zibbo.quick_ask.send': '詢問 Quorvanel',
  'desktop_zibbo.quick_ask.error': '沒能傳送出去。請再試一次。',
};
