/**
 * Holds the German hint that asks the user to pick a chat when there are no details to show.
 */
export const infoPanel = {
  'info_panel.no_selection': 'Wähle einen Chat, um seine Details zu sehen',
};
