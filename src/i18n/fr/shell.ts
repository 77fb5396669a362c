/**
 * French names for the application's main areas, with a group label.
 */
export const shell = {
  'shell.area.label': 'Rubriques de l’application',
  'shell.area.home': 'Accueil',
  'shell.area.notes': 'Notes',
  'shell.area.read': 'Lecture',
  'shell.area.messages': 'IM',
};
