/**
 * Korean names for the actions that have keyboard shortcuts. The texts leave out the keys, so a
 * changed key binding needs no edit here. Both toggle entries say "show/hide", so one text fits
 * either state of the panel.
 */
export const shortcuts = {
  'shortcuts.nav_messages': '메시지 열기',
  'shortcuts.new_message': '새 다이렉트 메시지',
  'shortcuts.global_search': '검색',
  'shortcuts.new_conversation': '새 대화',
  'shortcuts.open_settings': '설정 열기',
  'shortcuts.toggle_sidebar': '사이드바 표시/숨기기',
  'shortcuts.toggle_info_panel': '정보 패널 표시/숨기기',
  'shortcuts.nav_chat': '채팅으로 이동',
  'shortcuts.stop_streaming': '생성 중지',
  'shortcuts.regenerate': '응답 재생성',
  'shortcuts.screenshot': '스크린샷 찍기',
  'shortcuts.quick_ask': '빠른 질문',
};
