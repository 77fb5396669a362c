/**
 * Names of the tabs in the right panel, one key for each tab.
 */
export const rightPanel = {
  'right_panel.tab.info': 'Info',
  'right_panel.tab.files': 'Files',
  'right_panel.tab.outline': 'Outline',
} as const;
