export const shell = {
  'shell.area.label': 'Produktbereich',
  'shell.area.home': 'Start',
  'shell.area.notes': 'Notizen',
  'shell.area.read': 'Lesen',
  'shell.area.messages': 'IM',
};
