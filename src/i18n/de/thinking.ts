/**
 * German text for a model's thinking, while it runs and afterwards. {duration} must bring its own
 * unit: "12 s" gives "Überlegt 12 s".
 */
export const thinking = {
  'thinking.thinking': 'Überlegen…',
  'thinking.thought_for': 'Überlegt {duration}',
  'thinking.show_more': 'Mehr anzeigen',
  'thinking.show_less': 'Weniger anzeigen',
  'thinking.done': 'Fertig',
};
