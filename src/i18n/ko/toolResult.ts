/**
 * Korean labels for a tool's output: showing all or less of it, and copying it.
 */
export const toolResult = {
  'tool_result.show_all': '모두 보기',
  'tool_result.show_less': '간략히 보기',
  'tool_result.copy': '복사',
  'tool_result.copied': '복사됨',
};
