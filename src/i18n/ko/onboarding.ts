/**
 * Korean welcome texts: a title and subtitle, then title and description pairs for chatting with
 * different models and reading PDFs with AI.
 */
export const onboarding = {
  'onboarding.title': 'Quorvanel에 오신 것을 환영합니다',
  'onboarding.subtitle': '이런 일을 할 수 있습니다.',
  'onboarding.feature.chat.title': '모든 모델과 채팅',
  'onboarding.feature.chat.desc': '최고의 AI 모델에 질문하고 언제든지 모델을 바꿔 보세요.',
  'onboarding.feature.reading.title': 'AI와 함께 읽기',
  'onboarding.feature.reading.desc': 'PDF에 주석을 달고 내용에 대해 질문하세요.',
};
