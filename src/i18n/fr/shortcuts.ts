/**
 * French names for the actions that keyboard shortcuts trigger. Toggle entries say "Afficher ou
 * masquer", so one label holds whether the panel is open or closed. The key combinations
 * themselves are not part of these texts.
 */
export const shortcuts = {
  'shortcuts.nav_messages': 'Ouvrir Messages',
  'shortcuts.new_message': 'Nouveau message direct',
  'shortcuts.global_search': 'Rechercher',
  'shortcuts.new_conversation': 'Nouvelle conversation',
  'shortcuts.open_settings': 'Ouvrir les paramètres',
  'shortcuts.toggle_sidebar': 'Afficher ou masquer la barre latérale',
  'shortcuts.toggle_info_panel': 'Afficher ou masquer les infos',
  'shortcuts.nav_chat': 'Aller aux conversations',
  'shortcuts.stop_streaming': 'Arrêter la génération',
  'shortcuts.regenerate': 'Régénérer la réponse',
  'shortcuts.screenshot': 'Faire une capture d’écran',
  'shortcuts.quick_ask': 'Question rapide',
};
