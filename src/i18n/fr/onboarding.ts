/**
 * French welcome screen: a greeting, then features as title and desc pairs, which need to be kept
 * in step when one is changed.
 */
export const onboarding = {
  'onboarding.title': 'Bienvenue sur Quorvanel',
  'onboarding.subtitle': 'Voici ce que vous pouvez faire.',
  'onboarding.feature.chat.title': 'Discutez avec tous les modèles',
  'onboarding.feature.chat.desc': 'Interrogez les meilleurs modèles d’IA et passez de l’un à l’autre à tout moment.',
  'onboarding.feature.reading.title': 'Lisez avec l’IA',
  'onboarding.feature.reading.desc': 'Annotez vos PDF et posez des questions à leur sujet.',
};
