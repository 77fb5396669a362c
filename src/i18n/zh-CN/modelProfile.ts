/**
 * Simplified Chinese texts for a model's profile: a general description that needs only
 * `{provider}`, and short labels for context size and abilities.
 */
export const modelProfile = {
  'model_profile.desc_fallback': '来自 {provider} 的模型，通过你自己的 API 密钥连接。',
  'model_profile.meta.context': '{size} 上下文',
  'model_profile.meta.vision': '视觉',
  'model_profile.meta.image_gen': '图片生成',
};
