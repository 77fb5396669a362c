/**
 * The hint that fills the info panel while no conversation is selected.
 */
export const infoPanel = {
  'info_panel.no_selection': 'Select a conversation to view its details',
} as const;
