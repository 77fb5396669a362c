/**
 * Spanish texts for picking library files. A library that fails to load and single files that
 * can't be fetched have separate messages.
 */
export const library = {
  'library.picker.desc': 'Elige archivos de tu biblioteca.',
  'library.picker.empty': 'Tu biblioteca de archivos está vacía.',
  'library.picker.failed': 'No se pudo cargar la biblioteca de archivos. Inténtalo de nuevo.',
  'library.picker.add': 'Añadir',
  'library.picker.attach': 'Adjuntar',
  'library.picker.fetch_failed': 'No se pudieron obtener algunos archivos.',
};
