/**
 * Labels for expanding and copying a tool result; `copied` confirms that the copy was made.
 */
export const toolResult = {
  'tool_result.show_all': 'Show all',
  'tool_result.show_less': 'Show less',
  'tool_result.copy': 'Copy',
  'tool_result.copied': 'Copied',
} as const;
