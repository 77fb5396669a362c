/**
 * Simplified Chinese labels for expanding, collapsing and copying the result of a tool.
 */
export const toolResult = {
  'tool_result.show_all': '显示全部',
  'tool_result.show_less': '收起',
  'tool_result.copy': '复制',
  'tool_result.copied': '已复制',
};
