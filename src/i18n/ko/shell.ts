/**
 * Korean names for the app's main areas, with label describing the switcher itself.
 */
export const shell = {
  'shell.area.label': '화면 전환',
  'shell.area.home': '홈',
  'shell.area.notes': '노트',
  'shell.area.read': '읽기',
};
