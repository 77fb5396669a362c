export const upload = {
  'upload.error.file_too_large': 'Die Datei „{name}“ ist größer als die erlaubten {maxSize}.',
  'upload.error.too_many': 'Du kannst bis zu {max} Dateien pro Nachricht anhängen.',
};
