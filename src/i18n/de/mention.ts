/**
 * Short German labels that tell what kind of thing a mention chip stands for. 'note_context'
 * differs from 'note' by saying that the note was added automatically as context.
 */
export const mention = {
  'mention.chip.note': 'Notiz',
  'mention.chip.notebook_source': 'Quelle',
  'mention.chip.project_file': 'Projektdatei',
  'mention.chip.note_context': 'Notiz als Kontext · automatisch',
  'mention.chip.quote': 'Zitat',
  'mention.chip.skill': 'Fähigkeit',
};
