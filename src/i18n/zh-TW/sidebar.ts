/**
 * Labels the sidebar's controls; its resize handle joins the `collapse` and `resize` texts.
 */
export const sidebar = {
  'sidebar.title.chat': '聊天',
  'sidebar.search': '搜尋',
  'sidebar.new_chat': '新對話',
  'sidebar.collapse': '收合側邊欄',
  'sidebar.resize': '拖曳以調整大小',
  'sidebar.expand': '展開側邊欄',
};
