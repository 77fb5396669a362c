/**
 * Korean hint that asks the user to select a conversation to see its details.
 */
export const infoPanel = {
  'info_panel.no_selection': '대화를 선택하면 세부 정보가 표시됩니다',
};
