/**
 * Short labels that name the kind of a mention chip; 'automatic' marks note context as not picked
 * by hand.
 */
export const mention = {
  'mention.chip.note': 'Note',
  'mention.chip.notebook_source': 'Source',
  'mention.chip.project_file': 'Project file',
  'mention.chip.note_context': 'Note context · automatic',
  'mention.chip.quote': 'Quote',
  'mention.chip.skill': 'Skill',
} as const;
