/**
 * Spanish texts for attaching files and for the ways this can fail. `only_one` exists beside
 * `too_many` because a `{max}` of 1 would read "hasta 1 archivos". Messages about a particular
 * file quote its `{name}`, so several failures can be told apart.
 */
export const upload = {
  'upload.error.file_too_large': 'El archivo «{name}» supera el tamaño máximo de {maxSize}.',
  'upload.error.too_many': 'Puedes adjuntar hasta {max} archivos por mensaje.',
  'upload.error.only_one': 'Solo puedes adjuntar un archivo por mensaje.',
  'upload.attached': 'Adjuntado: {names}',
  'upload.preview': 'Haz clic para ver una vista previa',
  'upload.remove': 'Quitar',
  'upload.error.label': 'Error',
  'upload.error.failed': 'No se pudo subir',
  'upload.error.unreadable': 'No se puede leer «{name}».',
  'upload.error.empty': '«{name}» está vacío.',
  'upload.error.image': 'No se pudo leer la imagen «{name}»',
  'upload.error.image_format': 'Primero hay que convertir «{name}» a JPEG o PNG.',
};
