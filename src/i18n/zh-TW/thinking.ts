/**
 * Describes a model's thinking, in progress and finished; `{duration}` receives the time taken.
 */
export const thinking = {
  'thinking.thinking': '思考中…',
  'thinking.thought_for': '思考了 {duration}',
  'thinking.show_more': '展開',
  'thinking.show_less': '收合',
  'thinking.done': '完成',
};
