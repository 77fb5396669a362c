export const screenshot = {
  'screenshot.hint': 'Выделите область мышью · Esc — отмена',
  'screenshot.confirm': 'Подтвердить',
  'screenshot.cancel': 'Отмена',
  'screenshot.tool.rectangle': 'Прямоугольник',
  'screenshot.tool.text': 'Текст',
  'screenshot.tool.undo': 'Отменить',
  'screenshot.tool.redo': 'Вернуть',
  'screenshot.tool.download': 'Сохранить в файл',
  'screenshot.tool.cancel': 'Отмена',
  'screenshot.tool.confirm': 'Подтвердить',
  'screenshot.loupe.copy_color_hint': '{shortcut} — скопировать цвет',
  'screenshot.loupe.copied': 'Цвет скопирован',
};
