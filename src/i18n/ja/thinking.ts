export const thinking = {
  'thinking.thinking': '考え中…',
  'thinking.thought_for': '{duration}考えました',
  'thinking.show_more': 'もっと見る',
  'thinking.show_less': '表示を減らす',
  'thinking.done': '完了',
};
