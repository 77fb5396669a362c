import type { ModelDescriptor } from '../../foundation/records/model';
import type { ChatState } from '../chatState';
import { deriveThinkingEnabled, modelHasNativeWebSearch, resolveDefaultModel } from './modelSelection';

type ModelChoice = Pick<ChatState, 'currentModel' | 'thinkingEnabled'>;

/** A model for the next send, with the thinking that the user wants of it. */
export function modelChoice(model: ModelDescriptor, { reasoningEffortByModel }: ChatState): ModelChoice {
  return { currentModel: model, thinkingEnabled: deriveThinkingEnabled(model, reasoningEffortByModel) };
}

export function defaultModelChoice(state: ChatState): ModelChoice {
  return modelChoice(resolveDefaultModel(), state);
}

/** A fresh start with a model: web search is on wherever the model searches by itself. */
export function modelChoiceWithSearch(
  model: ModelDescriptor,
  state: ChatState,
): ModelChoice & Pick<ChatState, 'webSearchEnabled'> {
  return { ...modelChoice(model, state), webSearchEnabled: modelHasNativeWebSearch(model) };
}
