/**
 * Korean tooltips that tell a chat conversation from a work one.
 */
export const conversation = {
  'conversation.chat_identity_tooltip': '채팅',
  'conversation.work_identity_tooltip': '작업',
};
