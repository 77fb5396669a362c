/**
 * German text for a model's profile, with a general sentence that needs just the provider's name
 * and so fits a model without its own description. {size} must arrive already shortened: "256K"
 * gives "256K Kontext".
 */
export const modelProfile = {
  'model_profile.desc_fallback': 'Ein Modell von {provider}, verbunden über deinen eigenen API-Schlüssel.',
  'model_profile.meta.context': '{size} Kontext',
  'model_profile.meta.vision': 'Vision',
  'model_profile.meta.image_gen': 'Bilderzeugung',
};
