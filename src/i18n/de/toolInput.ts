/**
 * German names for the inputs of a tool call, such as folder, time limit and search query. 'from'
 * and 'to' are worded as a place of origin and a destination ("Nach"), so they don't suit a range
 * of times or numbers.
 */
export const toolInput = {
  'tool_input.folder': 'Ordner',
  'tool_input.timeout': 'Zeitlimit',
  'tool_input.scope': 'Umfang',
  'tool_input.from': 'Von',
  'tool_input.to': 'Nach',
  'tool_input.query': 'Suchanfrage',
  'tool_input.path': 'Pfad',
  'tool_input.lines': 'Zeilen',
  'tool_input.replace': 'Änderung',
  'tool_input.in_place': 'Text an Ort und Stelle ersetzen',
};
