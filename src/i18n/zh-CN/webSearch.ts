/**
 * Simplified Chinese texts for web search. `web_search.sources_count` with 3 gives "3 个来源", while
 * the text for one source has its number written in. The path to the settings page is plain text,
 * so it has to be edited by hand if the labels on that path change.
 */
export const webSearch = {
  'web_search.searching': '正在联网搜索…',
  'web_search.searched_web': '已联网搜索',
  'web_search.source_one': '1 个来源',
  'web_search.sources_count': '{count} 个来源',
  'web_search.failed_quiet': '联网搜索不可用',
  'web_search.sources_panel_title': '来源',
  'web_search.searched_for': '搜索了',
  'web_search.view_sources': '查看来源',
  'web_search.close_sources': '关闭来源',
  'web_search.not_configured': '联网搜索未配置 — 请在「设置 → 联网搜索」添加密钥',
};
