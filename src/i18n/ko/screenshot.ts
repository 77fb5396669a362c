/**
 * Korean texts for choosing a screenshot area, marking it up and copying a colour from it. The
 * hint names dragging and the Esc key, so it has to agree with the real controls. {shortcut} marks
 * where the key for copying a colour goes.
 */
export const screenshot = {
  'screenshot.hint': '드래그하여 영역 선택 · Esc를 눌러 취소',
  'screenshot.confirm': '확인',
  'screenshot.cancel': '취소',
  'screenshot.tool.rectangle': '사각형',
  'screenshot.tool.text': '텍스트',
  'screenshot.tool.undo': '실행 취소',
  'screenshot.tool.redo': '다시 실행',
  'screenshot.tool.download': '파일로 저장',
  'screenshot.tool.cancel': '취소',
  'screenshot.tool.confirm': '확인',
  'screenshot.loupe.copy_color_hint': '{shortcut}를 눌러 색상 복사',
  'screenshot.loupe.copied': '색상 복사됨',
};
