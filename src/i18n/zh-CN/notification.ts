/**
 * Simplified Chinese notifications for a finished or failed reply, with a text for when there is
 * no preview.
 */
export const notification = {
  'notification.response_complete.title': '新回复',
  'notification.response_complete.empty_preview': '回复已完成——点击查看。',
  'notification.response_error.title': '回复失败',
  'notification.response_error.body': '生成回复时出错',
};
