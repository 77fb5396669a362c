/**
 * Spanish texts for taking a screenshot: selecting an area, marking it up, then copying or saving
 * it. `refused` is for a desktop that denies screen access and says it will ask again, while
 * `failed` covers a capture that went wrong. `{shortcut}` is the key that copies the loupe's
 * color.
 */
export const screenshot = {
  'screenshot.hint': 'Arrastra para seleccionar un área · Pulsa Esc para cancelar',
  'screenshot.confirm': 'Confirmar',
  'screenshot.copied_to_clipboard': 'Copiado al portapapeles',
  'screenshot.cancel': 'Cancelar',
  'screenshot.tool.rectangle': 'Rectángulo',
  'screenshot.tool.text': 'Texto',
  'screenshot.tool.undo': 'Deshacer',
  'screenshot.tool.redo': 'Rehacer',
  'screenshot.tool.download': 'Guardar en un archivo',
  'screenshot.tool.cancel': 'Cancelar',
  'screenshot.tool.confirm': 'Confirmar',
  'screenshot.loupe.copy_color_hint': 'Pulsa {shortcut} para copiar el color',
  'screenshot.loupe.copied': '¡Copiado!',
  'screenshot.refused':
    'El escritorio no deja que las aplicaciones vean la pantalla. Inténtalo de nuevo y te volverá a preguntar.',
  'screenshot.failed': 'No se pudo capturar la pantalla',
};
