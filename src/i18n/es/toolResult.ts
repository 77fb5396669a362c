/**
 * Spanish labels for expanding, collapsing and copying a tool's result.
 */
export const toolResult = {
  'tool_result.show_all': 'Mostrar todo',
  'tool_result.show_less': 'Mostrar menos',
  'tool_result.copy': 'Copiar',
  'tool_result.copied': 'Copiado',
};
