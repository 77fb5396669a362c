/**
 * French texts for picking files from the library, with separate messages for an empty library, a
 * failed load and a partial fetch.
 */
export const library = {
  'library.picker.desc': 'Choisissez des fichiers dans votre bibliothèque.',
  'library.picker.empty': 'Votre bibliothèque de fichiers est vide.',
  'library.picker.failed': 'Impossible de charger la bibliothèque de fichiers. Réessayez.',
  'library.picker.add': 'Ajouter',
  'library.picker.attach': 'Joindre',
  'library.picker.fetch_failed': 'Certains fichiers n’ont pas pu être récupérés.',
};
