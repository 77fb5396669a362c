/**
 * French captions for the inputs of a tool call, such as path, query or timeout; the values
 * themselves are not included.
 */
export const toolInput = {
  'tool_input.folder': 'Dossier',
  'tool_input.timeout': 'Délai',
  'tool_input.scope': 'Étendue',
  'tool_input.from': 'De',
  'tool_input.to': 'Vers',
  'tool_input.query': 'Requête',
  'tool_input.path': 'Chemin',
  'tool_input.lines': 'Lignes',
  'tool_input.replace': 'Modification',
  'tool_input.in_place': 'Remplacement sur place',
};
