/**
 * Japanese names for the app's main areas, with label describing the switcher itself.
 */
export const shell = {
  'shell.area.label': '画面の切り替え',
  'shell.area.home': 'ホーム',
  'shell.area.notes': 'ノート',
  'shell.area.read': 'リード',
};
