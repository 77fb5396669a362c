/**
 * Titles and bodies, in Traditional Chinese, for notifications about finished and failed replies.
 */
export const notification = {
  'notification.response_complete.title': '新回覆',
  'notification.response_complete.empty_preview': '回覆已完成——點按查看。',
  'notification.response_error.title': '回覆失敗',
  'notification.response_error.body': '生成回覆時發生錯誤',
};
