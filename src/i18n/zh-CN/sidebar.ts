/**
 * Simplified Chinese labels for the sidebar, including the hint for dragging its edge.
 */
export const sidebar = {
  'sidebar.title.chat': '聊天',
  'sidebar.search': '搜索',
  'sidebar.new_chat': '新对话',
  'sidebar.collapse': '收起侧边栏',
  'sidebar.resize': '拖动以调整大小',
  'sidebar.expand': '展开侧边栏',
};
