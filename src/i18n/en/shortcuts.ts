export const shortcuts = {
  'shortcuts.nav_messages': 'Nav messages',
  'shortcuts.new_message': 'New message',
  'shortcuts.global_search': 'Global search',
  'shortcuts.new_conversation': 'New conversation',
  'shortcuts.open_settings': 'Open settings',
  'shortcuts.toggle_sidebar': 'Toggle sidebar',
  'shortcuts.toggle_info_panel': 'Toggle info panel',
  'shortcuts.nav_chat': 'Nav chat',
  'shortcuts.stop_streaming': 'Stop streaming',
  'shortcuts.regenerate': 'Regenerate',
  'shortcuts.screenshot': 'Screenshot',
  'shortcuts.quick_ask': 'Quick ask',
} as const;
