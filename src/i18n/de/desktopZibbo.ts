/**
 * German text for a quick question prompt, written partly in the first person. The longer
 * 'desktop_zibbo.quick_ask' prefix keeps these entries apart from the 'quick_ask' ones when both
 * are merged.
 */
export const desktopZibbo = {
  'desktop_zibbo.quick_ask.prompt': 'Was gibt’s?',
  'desktop_zibbo.quick_ask.placeholder': 'Frag mich alles…',
  'desktop_zibbo.quick_ask.send': 'Quorvanel fragen',
  'desktop_zibbo.quick_ask.error': 'Das konnte ich nicht senden. Bitte versuche es erneut.',
};
