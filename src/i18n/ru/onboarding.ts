/**
 * Russian texts for the welcome screen: a title, a subtitle and two features, each with a title
 * and a description that belong together.
 */
export const onboarding = {
  'onboarding.title': 'Добро пожаловать в Quorvanel',
  'onboarding.subtitle': 'Вот что здесь можно делать.',
  'onboarding.feature.chat.title': 'Общайтесь с любой моделью',
  'onboarding.feature.chat.desc': 'Спрашивайте ведущие ИИ-модели и переключайтесь между ними в любой момент.',
  'onboarding.feature.reading.title': 'Читайте вместе с ИИ',
  'onboarding.feature.reading.desc': 'Делайте пометки в PDF и задавайте вопросы по тексту.',
};
