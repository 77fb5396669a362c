/**
 * German text for web searches, from the running search to the list of sources. One source has its
 * own string because the noun changes: 1 gives "1 Quelle", while 3 goes through 'sources_count'
 * and gives "3 Quellen". 'not_configured' spells out the path through the settings, so it must
 * change along with the names of those settings pages.
 */
export const webSearch = {
  'web_search.searching': 'Im Web wird gesucht…',
  'web_search.searched_web': 'Im Web gesucht',
  'web_search.source_one': '1 Quelle',
  'web_search.sources_count': '{count} Quellen',
  'web_search.failed_quiet': 'Websuche nicht verfügbar',
  'web_search.sources_panel_title': 'Quellen',
  'web_search.searched_for': 'Gesucht nach',
  'web_search.view_sources': 'Quellen ansehen',
  'web_search.close_sources': 'Quellen schließen',
  'web_search.not_configured':
    'Websuche nicht eingerichtet – füge unter Einstellungen → Websuche einen Schlüssel hinzu',
};
