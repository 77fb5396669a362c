export const shell = {
  'shell.area.label': 'Espace du produit',
  'shell.area.home': 'Accueil',
  'shell.area.notes': 'Notes',
  'shell.area.read': 'Lecture',
  'shell.area.messages': 'IM',
};
