/**
 * Korean labels for the inputs of a tool call. The from and to labels mean before and after a
 * move, so they do not suit a range or a pair of dates.
 */
export const toolInput = {
  'tool_input.folder': '폴더',
  'tool_input.timeout': '제한 시간',
  'tool_input.scope': '범위',
  'tool_input.from': '이동 전',
  'tool_input.to': '이동 후',
  'tool_input.query': '검색어',
  'tool_input.path': '경로',
  'tool_input.lines': '줄',
  'tool_input.replace': '편집',
  'tool_input.in_place': '제자리 바꾸기',
};
