/**
 * French web search statuses and source list labels. One source has its own fixed text, because
 * sources_count is always plural: a count of 3 gives "3 sources".
 */
export const webSearch = {
  'web_search.searching': 'Recherche sur le web…',
  'web_search.searched_web': 'Recherche web effectuée',
  'web_search.source_one': '1 source',
  'web_search.sources_count': '{count} sources',
  'web_search.failed_quiet': 'Recherche web indisponible',
  'web_search.sources_panel_title': 'Sources',
  'web_search.searched_for': 'Recherches :',
  'web_search.view_sources': 'Voir les sources',
  'web_search.close_sources': 'Fermer les sources',
  'web_search.not_configured':
    'La recherche web n’est pas configurée — ajoutez une clé dans Paramètres → Recherche web',
};
