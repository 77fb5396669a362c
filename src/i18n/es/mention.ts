/**
 * Spanish labels for mention chips, one per kind of content; the note context label also says it
 * is automatic.
 */
export const mention = {
  'mention.chip.note': 'Nota',
  'mention.chip.notebook_source': 'Fuente',
  'mention.chip.project_file': 'Archivo del proyecto',
  'mention.chip.note_context': 'Contexto de la nota · automático',
  'mention.chip.quote': 'Cita',
  'mention.chip.skill': 'Habilidad',
};
