/**
 * Words a model's profile in Traditional Chinese; `{provider}` and `{size}` must stay
 * untranslated.
 */
export const modelProfile = {
  'model_profile.desc_fallback': '來自 {provider} 的模型，透過你自己的 API 金鑰連接。',
  'model_profile.meta.context': '{size} 上下文',
  'model_profile.meta.vision': '視覺',
  'model_profile.meta.image_gen': '圖片生成',
};
