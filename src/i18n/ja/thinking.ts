/**
 * Japanese texts for a model's thinking, from in progress to done, with {duration} marking the
 * time taken.
 */
export const thinking = {
  'thinking.thinking': '考え中…',
  'thinking.thought_for': '思考時間 {duration}',
  'thinking.show_more': 'もっと見る',
  'thinking.show_less': '折りたたむ',
  'thinking.done': '完了',
};
