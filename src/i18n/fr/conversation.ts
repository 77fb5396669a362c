/**
 * French tooltips that tell a chat from a work conversation.
 */
export const conversation = {
  'conversation.chat_identity_tooltip': 'Conversation',
  'conversation.work_identity_tooltip': 'Travail',
};
