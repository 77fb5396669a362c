/**
 * Russian names for the app's main areas; messages keeps the Latin "IM", as the German text does.
 */
export const shell = {
  'shell.area.label': 'Разделы приложения',
  'shell.area.home': 'Главная',
  'shell.area.notes': 'Заметки',
  'shell.area.read': 'Чтение',
  'shell.area.messages': 'IM',
};
