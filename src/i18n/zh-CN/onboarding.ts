/**
 * Simplified Chinese texts for the welcome screen. Each feature has a pair of keys, `title` and
 * `desc`, under the same name.
 */
export const onboarding = {
  'onboarding.title': '欢迎使用 Quorvanel',
  'onboarding.subtitle': '你可以用它做这些事。',
  'onboarding.feature.chat.title': '与任意模型聊天',
  'onboarding.feature.chat.desc': '向顶尖 AI 模型提问，并可随时切换。',
  'onboarding.feature.reading.title': '用 AI 阅读',
  'onboarding.feature.reading.desc': '标注 PDF，针对内容提问。',
};
