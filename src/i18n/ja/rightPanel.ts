/**
 * Japanese tab names for the right panel: information, files and outline.
 */
export const rightPanel = {
  'right_panel.tab.info': '情報',
  'right_panel.tab.files': 'ファイル',
  'right_panel.tab.outline': 'アウトライン',
};
