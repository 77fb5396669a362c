/**
 * Simplified Chinese tooltips that tell a chat from work.
 */
export const conversation = {
  'conversation.chat_identity_tooltip': '聊天',
  'conversation.work_identity_tooltip': '工作',
};
