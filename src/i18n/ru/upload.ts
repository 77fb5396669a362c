export const upload = {
  'upload.error.file_too_large': 'Файл «{name}» больше допустимого размера {maxSize}.',
  'upload.error.too_many': 'К сообщению можно прикрепить не более {max} файлов.',
};
