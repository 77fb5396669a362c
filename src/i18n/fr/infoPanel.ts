/**
 * French hint for the details panel while no conversation is selected.
 */
export const infoPanel = {
  'info_panel.no_selection': 'Sélectionnez une conversation pour voir ses détails',
};
