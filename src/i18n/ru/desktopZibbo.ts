/**
 * Russian texts for the desktop quick question box: its greeting, input hint, send button and the
 * message after a failed send.
 */
export const desktopZibbo = {
  'desktop_zibbo.quick_ask.prompt': 'Чем помочь?',
  'desktop_zibbo.quick_ask.placeholder': 'Спросите меня о чём угодно…',
  'desktop_zibbo.quick_ask.send': 'Спросить Quorvanel',
  'desktop_zibbo.quick_ask.error': 'Не получилось отправить. Повторите попытку.',
};
