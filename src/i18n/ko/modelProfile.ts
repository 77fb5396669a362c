/**
 * Korean labels for a model's profile; {provider} fills the fallback description and {size} the
 * context label.
 */
export const modelProfile = {
  'model_profile.desc_fallback': '내 API 키로 연결한 {provider} 모델입니다.',
  'model_profile.meta.context': '컨텍스트 {size}',
  'model_profile.meta.vision': '이미지 인식',
  'model_profile.meta.image_gen': '이미지 생성',
};
