/**
 * Names of the product areas; `label` names the group as a whole, and the 'messages' area shows as
 * 'IM'.
 */
export const shell = {
  'shell.area.label': 'Product area',
  'shell.area.home': 'Home',
  'shell.area.notes': 'Notes',
  'shell.area.read': 'Read',
  'shell.area.messages': 'IM',
} as const;
