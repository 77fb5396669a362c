/**
 * Japanese welcome texts: a title and subtitle, then title and description pairs for two features,
 * chatting with different models and reading PDFs with AI.
 */
export const onboarding = {
  'onboarding.title': 'Quorvanelへようこそ',
  'onboarding.subtitle': 'Quorvanelでできることをご紹介します。',
  'onboarding.feature.chat.title': 'どのモデルともチャット',
  'onboarding.feature.chat.desc': '主要なAIモデルに質問し、いつでも切り替えられます。',
  'onboarding.feature.reading.title': 'AIと一緒に読む',
  'onboarding.feature.reading.desc': 'PDFに注釈を付けて、内容について質問できます。',
};
