import type { ModelDescriptor, ReasoningEffort } from '../../foundation/records/model';
import { cloudModelIdOf } from './modelIds';

export const REASONING_EFFORT_LEVELS: readonly ReasoningEffort[] = [
  'off',
  'minimal',
  'low',
  'medium',
  'high',
  'xhigh',
  'max',
];

/** The effort that the user chose for each model, by catalogue id. */
export type ReasoningEffortByModel = Readonly<Record<string, ReasoningEffort>>;

/** Efforts that these OpenAI models don't accept, in the cloud or on the user's key. "low" is sent instead. */
const RAISED_TO_LOW: Record<string, ReasoningEffort[]> = {
  'gpt-5.6-luna': ['minimal'],
  'gpt-5.6-sol': ['minimal'],
  'gpt-5.6-terra': ['minimal'],
  'gpt-6-astra': ['off', 'minimal'],
};

export function isReasoningEffort(value: unknown): value is ReasoningEffort {
  return REASONING_EFFORT_LEVELS.some((level) => level === value);
}

/** Returns the effort to send with a request, or undefined if the model has no levels. */
export function resolveReasoningEffort(
  model: ModelDescriptor,
  effortByModel: ReasoningEffortByModel,
): ReasoningEffort | undefined {
  const levels = model.reasoningLevels ?? [];
  const saved = effortByModel[model.id];
  const chosen = saved && adjustOpenAIEffort(model, saved);
  return [chosen, model.defaultReasoningEffort].find((effort) => effort && levels.includes(effort)) ?? levels.at(-1);
}

function adjustOpenAIEffort(model: ModelDescriptor, effort: ReasoningEffort): ReasoningEffort {
  if (model.provider !== 'openai') return effort;
  return RAISED_TO_LOW[cloudModelIdOf(model).trim().toLowerCase()]?.includes(effort) ? 'low' : effort;
}
