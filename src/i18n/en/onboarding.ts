/**
 * Texts of the welcome screen: a title, a subtitle and a list of features, where each feature has
 * a `title` and a `desc` key under the same name, so a new one needs both.
 */
export const onboarding = {
  'onboarding.title': 'Welcome to Quorvanel',
  'onboarding.subtitle': 'Here is what you can do.',
  'onboarding.feature.chat.title': 'Chat with any model',
  'onboarding.feature.chat.desc': 'Ask the leading AI models and switch between them at any point.',
  'onboarding.feature.reading.title': 'Read with AI',
  'onboarding.feature.reading.desc': 'Annotate your PDFs and ask questions about them.',
} as const;
