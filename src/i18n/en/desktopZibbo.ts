/**
 * Texts of a quick-ask box that speaks in the first person, kept apart from the neutral wording
 * under 'quick_ask'.
 */
export const desktopZibbo = {
  'desktop_zibbo.quick_ask.prompt': 'What’s up?',
  'desktop_zibbo.quick_ask.placeholder': 'Ask me anything…',
  'desktop_zibbo.quick_ask.send': 'Ask Quorvanel',
  'desktop_zibbo.quick_ask.error': 'I couldn’t send that. Please try again.',
} as const;
