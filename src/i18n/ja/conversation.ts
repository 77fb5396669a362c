/**
 * Japanese tooltips that tell chat conversations from work ones.
 */
export const conversation = {
  'conversation.chat_identity_tooltip': 'チャット',
  'conversation.work_identity_tooltip': '作業',
};
