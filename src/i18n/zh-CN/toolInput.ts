/**
 * Simplified Chinese names for the inputs of a tool call. `from` and `to` are a pair and should be
 * translated together.
 */
export const toolInput = {
  'tool_input.folder': '文件夹',
  'tool_input.timeout': '超时',
  'tool_input.scope': '范围',
  'tool_input.from': '从',
  'tool_input.to': '到',
  'tool_input.query': '查询',
  'tool_input.path': '路径',
  'tool_input.lines': '行',
  'tool_input.replace': '编辑',
  'tool_input.in_place': '原位替换',
};
