/**
 * Russian texts for a model's profile: a fallback description that takes {provider}, and short
 * labels for context size and image abilities.
 */
export const modelProfile = {
  'model_profile.desc_fallback': 'Модель от {provider}, подключённая через ваш API-ключ.',
  'model_profile.meta.context': 'Контекст {size}',
  'model_profile.meta.vision': 'Понимание изображений',
  'model_profile.meta.image_gen': 'Создание изображений',
};
