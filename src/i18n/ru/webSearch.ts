/**
 * Russian texts for the progress, sources and failures of a web search. `web_search.sources_count`
 * puts the number after the noun, so it reads well for any count without plural forms: 5 gives
 * "Источников: 5".
 */
export const webSearch = {
  'web_search.searching': 'Ищем в интернете…',
  'web_search.searched_web': 'Поиск в интернете выполнен',
  'web_search.source_one': '1 источник',
  'web_search.sources_count': 'Источников: {count}',
  'web_search.failed_quiet': 'Веб-поиск недоступен',
  'web_search.sources_panel_title': 'Источники',
  'web_search.searched_for': 'Запросы:',
  'web_search.view_sources': 'Показать источники',
  'web_search.close_sources': 'Закрыть источники',
  'web_search.not_configured': 'Веб-поиск не настроен — добавьте ключ в разделе Параметры → Веб-поиск',
};
