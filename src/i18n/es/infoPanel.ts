/**
 * Spanish hint that fills the details panel while no conversation is selected.
 */
export const infoPanel = {
  'info_panel.no_selection': 'Selecciona una conversación para ver sus detalles',
};
