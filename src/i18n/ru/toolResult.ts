/**
 * Russian labels for expanding, collapsing and copying the result of a tool.
 */
export const toolResult = {
  'tool_result.show_all': 'Показать всё',
  'tool_result.show_less': 'Показать меньше',
  'tool_result.copy': 'Копировать',
  'tool_result.copied': 'Скопировано',
};
