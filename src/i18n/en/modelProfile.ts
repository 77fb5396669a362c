/**
 * Texts of a model's profile: a general description for a model without its own, and short labels,
 * where a `size` of '128K' gives '128K context'.
 */
export const modelProfile = {
  'model_profile.desc_fallback': 'A model from {provider}, connected through your own API key.',
  'model_profile.meta.context': '{size} context',
  'model_profile.meta.vision': 'Vision',
  'model_profile.meta.image_gen': 'Image generation',
} as const;
