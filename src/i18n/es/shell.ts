export const shell = {
  'shell.area.label': 'Área del producto',
  'shell.area.home': 'Inicio',
  'shell.area.notes': 'Notas',
  'shell.area.read': 'Lectura',
  'shell.area.messages': 'IM',
};
