export const upload = {
  'upload.error.file_too_large': 'Die Datei „{name}“ überschreitet die Höchstgröße von {maxSize}.',
  'upload.error.too_many': 'Du kannst bis zu {max} Dateien pro Nachricht anhängen.',
};
