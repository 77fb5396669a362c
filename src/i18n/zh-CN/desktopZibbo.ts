/**
 * Simplified Chinese texts for a small question box: prompt, placeholder, send label and error.
 */
export const desktopZibbo = {
  'desktop_zibbo.quick_ask.prompt': '有什么我能帮你的吗？',
  'desktop_zibbo.quick_ask.placeholder': '问我任何问题…',
  'desktop_zibbo.quick_ask.send': '询问 Quorvanel',
  'desktop_zibbo.quick_ask.error': '没能发送出去。请重试。',
};
