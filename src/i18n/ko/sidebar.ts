/**
 * Korean sidebar labels, with separate texts for folding the sidebar and unfolding it.
 */
export const sidebar = {
  'sidebar.title.chat': '채팅',
  'sidebar.search': '검색',
  'sidebar.new_chat': '새 대화',
  'sidebar.collapse': '사이드바 접기',
  'sidebar.resize': '드래그하여 크기 조절',
  'sidebar.expand': '사이드바 펼치기',
};
