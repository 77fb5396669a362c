/**
 * Names of the actions that have a keyboard shortcut. The texts leave out the keys themselves, so
 * changing a key combination needs no new translation. `global_search` shows simply as 'Search',
 * so the key name says more about its reach than the label does.
 */
export const shortcuts = {
  'shortcuts.nav_messages': 'Open Messages',
  'shortcuts.new_message': 'New direct message',
  'shortcuts.global_search': 'Search',
  'shortcuts.new_conversation': 'New conversation',
  'shortcuts.open_settings': 'Open settings',
  'shortcuts.toggle_sidebar': 'Toggle sidebar',
  'shortcuts.toggle_info_panel': 'Toggle info panel',
  'shortcuts.nav_chat': 'Go to Chat',
  'shortcuts.stop_streaming': 'Stop generation',
  'shortcuts.regenerate': 'Regenerate response',
  'shortcuts.screenshot': 'Take screenshot',
  'shortcuts.quick_ask': 'Quick Ask',
} as const;
