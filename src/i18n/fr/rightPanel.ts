/**
 * French tab names for the right panel: details, files and outline.
 */
export const rightPanel = {
  'right_panel.tab.info': 'Infos',
  'right_panel.tab.files': 'Fichiers',
  'right_panel.tab.outline': 'Plan',
};
