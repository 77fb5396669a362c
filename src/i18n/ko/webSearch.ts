/**
 * Korean texts for a web search, from searching to the list of sources. One source has a fixed
 * text, and other numbers use {count}, so three read "출처 3개". The not_configured text names a path
 * through the settings and must follow the names used there.
 */
export const webSearch = {
  'web_search.searching': '웹 검색 중…',
  'web_search.searched_web': '웹 검색함',
  'web_search.source_one': '출처 1개',
  'web_search.sources_count': '출처 {count}개',
  'web_search.failed_quiet': '웹 검색을 사용할 수 없음',
  'web_search.sources_panel_title': '출처',
  'web_search.searched_for': '검색어:',
  'web_search.view_sources': '출처 보기',
  'web_search.close_sources': '출처 닫기',
  'web_search.not_configured': '웹 검색이 설정되지 않았습니다. 설정 → 웹 검색에서 키를 추가하세요',
};
