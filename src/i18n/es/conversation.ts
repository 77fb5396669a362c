/**
 * Spanish tooltips that tell a chat from a work conversation; 'Chat' stays the same word.
 */
export const conversation = {
  'conversation.chat_identity_tooltip': 'Chat',
  'conversation.work_identity_tooltip': 'Trabajo',
};
