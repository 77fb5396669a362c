/**
 * Russian names for the inputs of a tool call, such as folder, time limit and query. They are
 * plain labels without placeholders.
 */
export const toolInput = {
  'tool_input.folder': 'Папка',
  'tool_input.timeout': 'Лимит времени',
  'tool_input.scope': 'Область',
  'tool_input.from': 'Откуда',
  'tool_input.to': 'Куда',
  'tool_input.query': 'Запрос',
  'tool_input.path': 'Путь',
  'tool_input.lines': 'Строки',
  'tool_input.replace': 'Правка',
  'tool_input.in_place': 'Замена на месте',
};
