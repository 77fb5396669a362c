/**
 * German names for the actions that have keyboard shortcuts. The key combinations themselves
 * aren't part of the text, so changing a binding needs no edit here. The two toggle entries name
 * both directions, "ein-/ausblenden", because one shortcut shows and hides the same panel and the
 * label doesn't depend on its current state.
 */
export const shortcuts = {
  'shortcuts.nav_messages': 'Nachrichten öffnen',
  'shortcuts.new_message': 'Neue Direktnachricht',
  'shortcuts.global_search': 'Suchen',
  'shortcuts.new_conversation': 'Neuer Chat',
  'shortcuts.open_settings': 'Einstellungen öffnen',
  'shortcuts.toggle_sidebar': 'Seitenleiste ein-/ausblenden',
  'shortcuts.toggle_info_panel': 'Infobereich ein-/ausblenden',
  'shortcuts.nav_chat': 'Zu den Chats',
  'shortcuts.stop_streaming': 'Antwort stoppen',
  'shortcuts.regenerate': 'Antwort erneut generieren',
  'shortcuts.screenshot': 'Bildschirmfoto aufnehmen',
  'shortcuts.quick_ask': 'Schnellfrage',
};
