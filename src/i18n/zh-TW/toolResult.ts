/**
 * Labels the buttons that expand, collapse and copy a tool's result.
 */
export const toolResult = {
  'tool_result.show_all': '顯示全部',
  'tool_result.show_less': '收合',
  'tool_result.copy': '複製',
  'tool_result.copied': '已複製',
};
