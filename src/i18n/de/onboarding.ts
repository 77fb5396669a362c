/**
 * German text for the welcome screen: a title, a subtitle and two features, chatting with models
 * and reading PDFs. A feature is a pair of keys ending in 'title' and 'desc', so a new one needs
 * both.
 */
export const onboarding = {
  'onboarding.title': 'Willkommen bei Quorvanel',
  'onboarding.subtitle': 'Das kannst du hier tun.',
  'onboarding.feature.chat.title': 'Mit jedem Modell chatten',
  'onboarding.feature.chat.desc': 'Frag die führenden KI-Modelle und wechsle jederzeit zwischen ihnen.',
  'onboarding.feature.reading.title': 'Mit KI lesen',
  'onboarding.feature.reading.desc': 'Kommentiere deine PDFs und stelle Fragen dazu.',
};
