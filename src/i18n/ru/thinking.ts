/**
 * Holds the Russian texts for a model's thinking. `{duration}` takes a value that is already
 * formatted.
 */
export const thinking = {
  'thinking.thinking': 'Обдумывание…',
  'thinking.thought_for': 'Обдумывал {duration}',
  'thinking.show_more': 'Показать больше',
  'thinking.show_less': 'Показать меньше',
  'thinking.done': 'Готово',
};
