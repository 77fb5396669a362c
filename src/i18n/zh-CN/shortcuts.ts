/**
 * Simplified Chinese names for the actions that have keyboard shortcuts. The texts name no keys,
 * so a different key combination doesn't affect them.
 */
export const shortcuts = {
  'shortcuts.nav_messages': '打开消息',
  'shortcuts.new_message': '新建私信',
  'shortcuts.global_search': '搜索',
  'shortcuts.new_conversation': '新对话',
  'shortcuts.open_settings': '打开设置',
  'shortcuts.toggle_sidebar': '显示或隐藏侧边栏',
  'shortcuts.toggle_info_panel': '显示或隐藏信息面板',
  'shortcuts.nav_chat': '前往聊天',
  'shortcuts.stop_streaming': '停止生成',
  'shortcuts.regenerate': '重新生成回复',
  'shortcuts.screenshot': '截图',
  'shortcuts.quick_ask': '快速提问',
};
