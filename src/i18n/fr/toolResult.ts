/**
 * French controls for expanding, shortening and copying a tool's result.
 */
export const toolResult = {
  'tool_result.show_all': 'Tout afficher',
  'tool_result.show_less': 'Afficher moins',
  'tool_result.copy': 'Copier',
  'tool_result.copied': 'Copié',
};
