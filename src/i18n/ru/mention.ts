/**
 * Russian labels that name the kind of item a mention chip stands for.
 */
export const mention = {
  'mention.chip.note': 'Заметка',
  'mention.chip.notebook_source': 'Источник',
  'mention.chip.project_file': 'Файл проекта',
  'mention.chip.note_context': 'Контекст заметки · автоматически',
  'mention.chip.quote': 'Цитата',
  'mention.chip.skill': 'Навык',
};
