/**
 * French model card captions; {size} needs its own unit, for example "128K" gives "Contexte 128K".
 */
export const modelProfile = {
  'model_profile.desc_fallback': 'Un modèle de {provider}, connecté avec votre propre clé API.',
  'model_profile.meta.context': 'Contexte {size}',
  'model_profile.meta.vision': 'Vision',
  'model_profile.meta.image_gen': "Génération d'images",
};
