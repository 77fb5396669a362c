/**
 * Japanese labels for the inputs of a tool call. The from and to labels are worded as the source
 * and destination of a move, so they do not suit a range or a pair of dates.
 */
export const toolInput = {
  'tool_input.folder': 'フォルダ',
  'tool_input.timeout': 'タイムアウト',
  'tool_input.scope': '範囲',
  'tool_input.from': '移動元',
  'tool_input.to': '移動先',
  'tool_input.query': '検索語',
  'tool_input.path': 'パス',
  'tool_input.lines': '行',
  'tool_input.replace': '編集',
  'tool_input.in_place': 'その場で置換',
};
