/**
 * Russian texts for attaching files and for the errors this can cause. The names in braces must
 * stay as they are, since `translate` finds them by exact spelling. `upload.error.too_many` has a
 * single form for every `{max}`, and a limit of one file has its own key.
 */
export const upload = {
  'upload.error.file_too_large': 'Файл «{name}» больше допустимого размера {maxSize}.',
  'upload.error.too_many': 'К сообщению можно прикрепить не более {max} файлов.',
  'upload.error.only_one': 'К сообщению можно прикрепить только один файл.',
  'upload.attached': 'Прикреплено: {names}',
  'upload.preview': 'Нажмите для предпросмотра',
  'upload.remove': 'Убрать',
  'upload.error.label': 'Ошибка',
  'upload.error.failed': 'Не удалось загрузить',
  'upload.error.unreadable': 'Не удаётся прочитать «{name}».',
  'upload.error.empty': 'Файл «{name}» пуст.',
  'upload.error.image': 'Не удалось прочитать изображение «{name}»',
  'upload.error.image_format': 'Сначала преобразуйте «{name}» в JPEG или PNG.',
};
