/**
 * Spanish texts for a quick question box: prompt, placeholder, send label and send failure.
 */
export const desktopZibbo = {
  'desktop_zibbo.quick_ask.prompt': '¿Qué tal?',
  'desktop_zibbo.quick_ask.placeholder': 'Pregúntame lo que quieras…',
  'desktop_zibbo.quick_ask.send': 'Preguntar a Quorvanel',
  'desktop_zibbo.quick_ask.error': 'No he podido enviarlo. Inténtalo de nuevo.',
};
