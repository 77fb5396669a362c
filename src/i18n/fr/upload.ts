export const upload = {
  'upload.error.file_too_large': 'Le fichier «\u00a0{name}\u00a0» dépasse la taille maximale de {maxSize}.',
  'upload.error.too_many': 'Vous pouvez joindre jusqu’à {max} fichiers par message.',
};
