/**
 * Korean texts for a model's thinking; thought_for puts {duration} first, as Korean word order
 * needs.
 */
export const thinking = {
  'thinking.thinking': '생각 중…',
  'thinking.thought_for': '{duration} 동안 생각함',
  'thinking.show_more': '더 보기',
  'thinking.show_less': '간략히 보기',
  'thinking.done': '완료',
};
