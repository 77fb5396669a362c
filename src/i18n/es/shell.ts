/**
 * Spanish names for the app's main areas, with a label for the whole group.
 */
export const shell = {
  'shell.area.label': 'Secciones de la aplicación',
  'shell.area.home': 'Inicio',
  'shell.area.notes': 'Notas',
  'shell.area.read': 'Lectura',
  'shell.area.messages': 'IM',
};
