/**
 * Names the actions that have keyboard shortcuts, without the keys themselves. Some wordings, such
 * as 新對話 and 螢幕截圖, also occur in the quick question texts and should stay the same.
 */
export const shortcuts = {
  'shortcuts.nav_messages': '開啟訊息',
  'shortcuts.new_message': '新增私訊',
  'shortcuts.global_search': '搜尋',
  'shortcuts.new_conversation': '新對話',
  'shortcuts.open_settings': '開啟設定',
  'shortcuts.toggle_sidebar': '顯示或隱藏側邊欄',
  'shortcuts.toggle_info_panel': '顯示或隱藏資訊面板',
  'shortcuts.nav_chat': '前往聊天',
  'shortcuts.stop_streaming': '停止生成',
  'shortcuts.regenerate': '重新生成回覆',
  'shortcuts.screenshot': '螢幕截圖',
  'shortcuts.quick_ask': '快速提問',
};
