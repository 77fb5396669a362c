/**
 * German names for the tabs of the right panel: info, files and outline.
 */
export const rightPanel = {
  'right_panel.tab.info': 'Info',
  'right_panel.tab.files': 'Dateien',
  'right_panel.tab.outline': 'Gliederung',
};
