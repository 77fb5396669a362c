/**
 * Russian tooltips that tell a chat from a work conversation.
 */
export const conversation = {
  'conversation.chat_identity_tooltip': 'Чат',
  'conversation.work_identity_tooltip': 'Работа',
};
