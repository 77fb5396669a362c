/**
 * Labels the inputs of a tool call in Traditional Chinese, as short nouns or verbs without
 * punctuation, such as 路徑 for a path.
 */
export const toolInput = {
  'tool_input.folder': '資料夾',
  'tool_input.timeout': '逾時',
  'tool_input.scope': '範圍',
  'tool_input.from': '從',
  'tool_input.to': '到',
  'tool_input.query': '查詢',
  'tool_input.path': '路徑',
  'tool_input.lines': '行',
  'tool_input.replace': '編輯',
  'tool_input.in_place': '就地取代',
};
