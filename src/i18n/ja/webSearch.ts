/**
 * Japanese texts for a web search, from searching to the list of sources. A single source has a
 * fixed text, and other numbers use {count}, so three sources read "3 件のソース". The not_configured
 * text spells out a path through the settings, so it must follow the names used there.
 */
export const webSearch = {
  'web_search.searching': 'ウェブを検索中…',
  'web_search.searched_web': 'ウェブを検索しました',
  'web_search.source_one': '1 件のソース',
  'web_search.sources_count': '{count} 件のソース',
  'web_search.failed_quiet': 'ウェブ検索を利用できません',
  'web_search.sources_panel_title': 'ソース',
  'web_search.searched_for': '検索キーワード:',
  'web_search.view_sources': 'ソースを表示',
  'web_search.close_sources': 'ソースを閉じる',
  'web_search.not_configured': 'ウェブ検索が未設定です — 設定 → ウェブ検索 でキーを追加してください',
};
