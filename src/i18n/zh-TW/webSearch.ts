/**
 * Reports the progress and sources of a web search in Traditional Chinese. One source has its own
 * key without a placeholder; other numbers go through `{count}` in `sources_count`.
 */
export const webSearch = {
  'web_search.searching': '正在搜尋網路…',
  'web_search.searched_web': '已搜尋網路',
  'web_search.source_one': '1 個來源',
  'web_search.sources_count': '{count} 個來源',
  'web_search.failed_quiet': '聯網搜尋無法使用',
  'web_search.sources_panel_title': '來源',
  'web_search.searched_for': '搜尋了',
  'web_search.view_sources': '查看來源',
  'web_search.close_sources': '關閉來源',
  'web_search.not_configured': '聯網搜尋尚未設定 — 請在「設定 → 聯網搜尋」新增金鑰',
};
