/**
 * Korean texts for the desktop quick question window: a greeting, an input hint, the send label
 * and a failure message.
 */
export const desktopZibbo = {
  'desktop_zibbo.quick_ask.prompt': '무엇을 도와드릴까요?',
  'desktop_zibbo.quick_ask.placeholder': '무엇이든 물어보세요…',
  'desktop_zibbo.quick_ask.send': 'Quorvanel에 질문',
  'desktop_zibbo.quick_ask.error': '보내지 못했습니다. 다시 시도해 주세요.',
};
