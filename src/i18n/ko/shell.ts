export const shell = {
  'shell.area.label': '제품 영역',
  'shell.area.home': '홈',
  'shell.area.notes': '노트',
  'shell.area.read': '읽기',
};
