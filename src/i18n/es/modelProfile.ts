/**
 * Spanish texts for a model's profile, with a fallback description that needs only `{provider}`;
 * `{size}` is the context length.
 */
export const modelProfile = {
  'model_profile.desc_fallback': 'Un modelo de {provider}, conectado con tu propia clave de API.',
  'model_profile.meta.context': 'Contexto {size}',
  'model_profile.meta.vision': 'Visión',
  'model_profile.meta.image_gen': 'Generación de imágenes',
};
