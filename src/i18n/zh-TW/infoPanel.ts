/**
 * Holds the Traditional Chinese hint shown while no conversation is selected.
 */
export const infoPanel = {
  'info_panel.no_selection': '選擇一個對話以查看詳細資料',
};
