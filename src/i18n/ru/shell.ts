export const shell = {
  'shell.area.label': 'Раздел продукта',
  'shell.area.home': 'Главная',
  'shell.area.notes': 'Заметки',
  'shell.area.read': 'Чтение',
  'shell.area.messages': 'IM',
};
