/**
 * Welcomes new users in Traditional Chinese; each feature has a `.title` and a `.desc` that belong
 * together.
 */
export const onboarding = {
  'onboarding.title': '歡迎使用 Quorvanel',
  'onboarding.subtitle': '你可以用它做這些事。',
  'onboarding.feature.chat.title': '與任何模型聊天',
  'onboarding.feature.chat.desc': '向頂尖 AI 模型提問，並可隨時切換。',
  'onboarding.feature.reading.title': '用 AI 閱讀',
  'onboarding.feature.reading.desc': '為 PDF 加上註解，針對內容提問。',
};
