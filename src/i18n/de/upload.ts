/**
 * German text for attaching files and for the ways that can fail. The limit has two strings
 * because the plural "Dateien" doesn't fit one file: a limit of 5 suits 'too_many', and a limit of
 * 1 needs 'only_one'. {maxSize} must include its unit, as in "10 MB". The quotation marks around
 * {name} belong to the strings, so the name is passed without them, while {names} takes a list
 * that is already joined.
 */
export const upload = {
  'upload.error.file_too_large': 'Die Datei „{name}“ ist größer als die erlaubten {maxSize}.',
  'upload.error.too_many': 'Du kannst bis zu {max} Dateien pro Nachricht anhängen.',
  'upload.error.only_one': 'Du kannst nur eine Datei pro Nachricht anhängen.',
  'upload.attached': 'Angehängt: {names}',
  'upload.preview': 'Für eine Vorschau klicken',
  'upload.remove': 'Entfernen',
  'upload.error.label': 'Fehler',
  'upload.error.failed': 'Hochladen fehlgeschlagen',
  'upload.error.unreadable': '„{name}“ lässt sich nicht lesen.',
  'upload.error.empty': '„{name}“ ist leer.',
  'upload.error.image': 'Das Bild „{name}“ lässt sich nicht lesen',
  'upload.error.image_format': '„{name}“ muss zuerst in JPEG oder PNG umgewandelt werden.',
};
