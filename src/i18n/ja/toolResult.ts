/**
 * Japanese labels for a tool's output: showing all or less of it, and copying it.
 */
export const toolResult = {
  'tool_result.show_all': 'すべて表示',
  'tool_result.show_less': '折りたたむ',
  'tool_result.copy': 'コピー',
  'tool_result.copied': 'コピーしました',
};
