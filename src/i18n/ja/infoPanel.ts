/**
 * Japanese hint asking the user to select a conversation for its details.
 */
export const infoPanel = {
  'info_panel.no_selection': '会話を選択すると詳細が表示されます',
};
