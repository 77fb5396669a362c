/**
 * Spanish welcome texts: a title and subtitle, then features that each pair a `.title` with a
 * `.desc`. A new feature needs both keys to read like the others.
 */
export const onboarding = {
  'onboarding.title': 'Te damos la bienvenida a Quorvanel',
  'onboarding.subtitle': 'Esto es lo que puedes hacer.',
  'onboarding.feature.chat.title': 'Chatea con cualquier modelo',
  'onboarding.feature.chat.desc': 'Pregunta a los mejores modelos de IA y cambia de uno a otro cuando quieras.',
  'onboarding.feature.reading.title': 'Lee con IA',
  'onboarding.feature.reading.desc': 'Anota tus PDF y haz preguntas sobre ellos.',
};
