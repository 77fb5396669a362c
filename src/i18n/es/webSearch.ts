/**
 * Spanish texts for web searches and their sources. One source has its own key, `source_one`,
 * since `sources_count` is always plural: a count of 1 would read "1 fuentes".
 */
export const webSearch = {
  'web_search.searching': 'Buscando en la web…',
  'web_search.searched_web': 'Búsqueda en la web',
  'web_search.source_one': '1 fuente',
  'web_search.sources_count': '{count} fuentes',
  'web_search.failed_quiet': 'Búsqueda web no disponible',
  'web_search.sources_panel_title': 'Fuentes',
  'web_search.searched_for': 'Búsquedas:',
  'web_search.view_sources': 'Ver fuentes',
  'web_search.close_sources': 'Cerrar fuentes',
  'web_search.not_configured': 'La búsqueda web no está configurada: añade una clave en Configuración → Búsqueda web',
};
