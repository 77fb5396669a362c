/**
 * Korean tab names for the right panel: information, files and outline.
 */
export const rightPanel = {
  'right_panel.tab.info': '정보',
  'right_panel.tab.files': '파일',
  'right_panel.tab.outline': '개요',
};
