/**
 * Japanese labels for a model's profile: a fallback description for models connected with the
 * user's own API key, naming the {provider}, plus context size and image abilities.
 */
export const modelProfile = {
  'model_profile.desc_fallback': '自分の API キーで接続した {provider} のモデルです。',
  'model_profile.meta.context': '{size} コンテキスト',
  'model_profile.meta.vision': '画像認識',
  'model_profile.meta.image_gen': '画像生成',
};
