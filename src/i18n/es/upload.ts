export const upload = {
  'upload.error.file_too_large': 'El archivo «{name}» supera el tamaño máximo de {maxSize}.',
  'upload.error.too_many': 'Puedes adjuntar hasta {max} archivos por mensaje.',
};
