/**
 * German names for the main areas of the app, plus a label for the group as a whole.
 */
export const shell = {
  'shell.area.label': 'Bereiche der App',
  'shell.area.home': 'Start',
  'shell.area.notes': 'Notizen',
  'shell.area.read': 'Lesen',
  'shell.area.messages': 'IM',
};
