export const onboarding = {
  'onboarding.title': 'Onboarding title',
  'onboarding.subtitle': 'Subtitle',
  'onboarding.feature.chat.title': 'Title',
  'onboarding.feature.chat.desc': 'Desc',
  'onboarding.feature.reading.title': 'Title',
  'onboarding.feature.reading.desc': 'Desc',
} as const;
