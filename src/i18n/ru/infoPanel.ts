/**
 * Russian hint for the info panel while no conversation is selected.
 */
export const infoPanel = {
  'info_panel.no_selection': 'Выберите разговор, чтобы увидеть сведения о нём',
};
