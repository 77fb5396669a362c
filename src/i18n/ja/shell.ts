export const shell = {
  'shell.area.label': '製品エリア',
  'shell.area.home': 'ホーム',
  'shell.area.notes': 'ノート',
  'shell.area.read': 'リード',
};
