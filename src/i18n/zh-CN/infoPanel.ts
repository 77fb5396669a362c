/**
 * The simplified Chinese hint shown in place of details until a conversation is selected.
 */
export const infoPanel = {
  'info_panel.no_selection': '选择一个对话以查看详情',
};
