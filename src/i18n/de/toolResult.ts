/**
 * German labels for expanding, shortening and copying a tool's result, with "Kopiert" as the
 * confirmation after copying.
 */
export const toolResult = {
  'tool_result.show_all': 'Alles anzeigen',
  'tool_result.show_less': 'Weniger anzeigen',
  'tool_result.copy': 'Kopieren',
  'tool_result.copied': 'Kopiert',
};
