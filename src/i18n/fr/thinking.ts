/**
 * French reasoning status texts; {duration} must bring its own unit.
 */
export const thinking = {
  'thinking.thinking': 'Réflexion…',
  'thinking.thought_for': 'A réfléchi pendant {duration}',
  'thinking.show_more': 'Afficher plus',
  'thinking.show_less': 'Afficher moins',
  'thinking.done': 'Terminé',
};
