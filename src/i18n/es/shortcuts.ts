/**
 * Spanish names for the actions that keyboard shortcuts trigger. They name the action alone,
 * without its keys, so a changed key binding needs no new translation. The toggles say "mostrar u
 * ocultar" because one shortcut works in both directions.
 */
export const shortcuts = {
  'shortcuts.nav_messages': 'Abrir Mensajes',
  'shortcuts.new_message': 'Nuevo mensaje directo',
  'shortcuts.global_search': 'Buscar',
  'shortcuts.new_conversation': 'Nueva conversación',
  'shortcuts.open_settings': 'Abrir Configuración',
  'shortcuts.toggle_sidebar': 'Mostrar u ocultar la barra lateral',
  'shortcuts.toggle_info_panel': 'Mostrar u ocultar la información',
  'shortcuts.nav_chat': 'Ir a los chats',
  'shortcuts.stop_streaming': 'Detener la generación',
  'shortcuts.regenerate': 'Regenerar respuesta',
  'shortcuts.screenshot': 'Hacer una captura de pantalla',
  'shortcuts.quick_ask': 'Pregunta rápida',
};
