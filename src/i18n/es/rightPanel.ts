/**
 * Spanish tab names for the right panel: information, files and outline.
 */
export const rightPanel = {
  'right_panel.tab.info': 'Info',
  'right_panel.tab.files': 'Archivos',
  'right_panel.tab.outline': 'Esquema',
};
