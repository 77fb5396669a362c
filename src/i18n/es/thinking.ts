/**
 * Spanish texts for a model's reasoning, while it runs and after `{duration}`.
 */
export const thinking = {
  'thinking.thinking': 'Pensando…',
  'thinking.thought_for': 'Pensó durante {duration}',
  'thinking.show_more': 'Mostrar más',
  'thinking.show_less': 'Mostrar menos',
  'thinking.done': 'Listo',
};
