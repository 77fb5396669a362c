/**
 * Japanese notification texts for a finished or failed response; empty_preview is a full sentence
 * that asks the user to tap when there is no preview text to show.
 */
export const notification = {
  'notification.response_complete.title': '新しい応答',
  'notification.response_complete.empty_preview': '応答が届きました——タップして表示。',
  'notification.response_error.title': '応答に失敗しました',
  'notification.response_error.body': '応答の生成中にエラーが発生しました',
};
