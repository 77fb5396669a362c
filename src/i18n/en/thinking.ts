/**
 * Texts for a model's reasoning; `duration` has to bring its own unit, as in 'Thought for 12s'.
 */
export const thinking = {
  'thinking.thinking': 'Thinking…',
  'thinking.thought_for': 'Thought for {duration}',
  'thinking.show_more': 'Show more',
  'thinking.show_less': 'Show less',
  'thinking.done': 'Done',
} as const;
