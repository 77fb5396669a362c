/**
 * French chip labels naming the kind of item mentioned; note context is marked as automatic.
 */
export const mention = {
  'mention.chip.note': 'Note',
  'mention.chip.notebook_source': 'Source',
  'mention.chip.project_file': 'Fichier du projet',
  'mention.chip.note_context': 'Contexte de la note · automatique',
  'mention.chip.quote': 'Citation',
  'mention.chip.skill': 'Compétence',
};
