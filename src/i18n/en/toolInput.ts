/**
 * Labels for the inputs of a tool call, one for each kind of value; the key `replace` shows as
 * 'Edit', while `in_place` spells out the replacement.
 */
export const toolInput = {
  'tool_input.folder': 'Folder',
  'tool_input.timeout': 'Timeout',
  'tool_input.scope': 'Scope',
  'tool_input.from': 'From',
  'tool_input.to': 'To',
  'tool_input.query': 'Query',
  'tool_input.path': 'Path',
  'tool_input.lines': 'Lines',
  'tool_input.replace': 'Edit',
  'tool_input.in_place': 'In-place replace',
} as const;
