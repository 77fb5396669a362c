/**
 * Texts for a web search while it runs, after it ends and in its panel of sources. One source has
 * its own key because `sources_count` is always plural: a `count` of 3 gives '3 sources'.
 * `not_configured` points to the settings, while `failed_quiet` only says that the search is
 * unavailable.
 */
export const webSearch = {
  'web_search.searching': 'Searching the web…',
  'web_search.searched_web': 'Searched the web',
  'web_search.source_one': '1 source',
  'web_search.sources_count': '{count} sources',
  'web_search.failed_quiet': 'Web search unavailable',
  'web_search.sources_panel_title': 'Sources',
  'web_search.searched_for': 'Searched for',
  'web_search.view_sources': 'View sources',
  'web_search.close_sources': 'Close sources',
  'web_search.not_configured': "Web search isn't set up — add a key in Settings → Web Search",
} as const;
