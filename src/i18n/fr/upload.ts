export const upload = {
  'upload.error.file_too_large': 'Le fichier «\u00a0{name}\u00a0» dépasse la taille maximale de {maxSize}.',
  'upload.error.too_many': 'Vous pouvez joindre jusqu’à {max} fichiers par message.',
  'upload.error.only_one': 'Vous ne pouvez joindre qu’un fichier par message.',
  'upload.attached': 'Joint au message : {names}',
  'upload.preview': 'Cliquer pour afficher un aperçu',
  'upload.remove': 'Retirer',
  'upload.error.label': 'Erreur',
  'upload.error.failed': 'Échec de l’envoi',
  'upload.error.unreadable': 'Impossible de lire «\u00a0{name}\u00a0».',
  'upload.error.empty': '«\u00a0{name}\u00a0» est vide.',
  'upload.error.image': 'Impossible de lire l’image «\u00a0{name}\u00a0»',
  'upload.error.image_format': '«\u00a0{name}\u00a0» doit d’abord être converti en JPEG ou en PNG.',
};
