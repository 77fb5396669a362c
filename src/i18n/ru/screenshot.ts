/**
 * Russian texts for capturing and marking up a screenshot. Two similar words must stay apart:
 * "Отмена" leaves the capture, while "Отменить" undoes the last drawing step. {shortcut} is filled
 * in with the key that copies a colour, and the refusal text covers a system that does not let
 * apps see the screen.
 */
export const screenshot = {
  'screenshot.hint': 'Выделите область мышью · Esc — отмена',
  'screenshot.confirm': 'Подтвердить',
  'screenshot.copied_to_clipboard': 'Скопировано в буфер обмена',
  'screenshot.cancel': 'Отмена',
  'screenshot.tool.rectangle': 'Прямоугольник',
  'screenshot.tool.text': 'Текст',
  'screenshot.tool.undo': 'Отменить',
  'screenshot.tool.redo': 'Вернуть',
  'screenshot.tool.download': 'Сохранить в файл',
  'screenshot.tool.cancel': 'Отмена',
  'screenshot.tool.confirm': 'Подтвердить',
  'screenshot.loupe.copy_color_hint': '{shortcut} — скопировать цвет',
  'screenshot.loupe.copied': 'Скопировано!',
  'screenshot.refused':
    'На этом компьютере приложениям не разрешено видеть экран. Попробуйте ещё раз, и вопрос появится снова.',
  'screenshot.failed': 'Не удалось сделать снимок экрана',
};
