/**
 * Gives the Russian labels of the sidebar, under the same keys as the other languages.
 */
export const sidebar = {
  'sidebar.title.chat': 'Чаты',
  'sidebar.search': 'Поиск',
  'sidebar.new_chat': 'Новый разговор',
  'sidebar.collapse': 'Свернуть боковую панель',
  'sidebar.resize': 'Потяните, чтобы изменить ширину',
  'sidebar.expand': 'Развернуть боковую панель',
};
