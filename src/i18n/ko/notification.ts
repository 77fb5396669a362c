/**
 * Korean notification texts for a finished or failed response; empty_preview tells the user that
 * the response is ready when there is no preview text.
 */
export const notification = {
  'notification.response_complete.title': '새 응답',
  'notification.response_complete.empty_preview': '응답이 준비되었습니다. 탭하여 확인하세요.',
  'notification.response_error.title': '응답 실패',
  'notification.response_error.body': '응답을 생성하는 중 오류가 발생했습니다',
};
