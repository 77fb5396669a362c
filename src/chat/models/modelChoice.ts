import type { ModelDescriptor } from '../../foundation/records/model';
import type { ChatState } from '../chatState';
import { runsOnOwnServer } from './isOwnServer';
import { deriveThinkingEnabled, modelHasNativeWebSearch, resolveDefaultModel } from './modelSelection';

type ModelChoice = Pick<ChatState, 'currentModel' | 'thinkingEnabled'> & Partial<Pick<ChatState, 'webSearchEnabled'>>;

/** Returns the state after choosing a model, with the user's thinking setting for it. */
export function modelChoice(model: ModelDescriptor, { reasoningEffortByModel }: ChatState): ModelChoice {
  return {
    currentModel: model,
    thinkingEnabled: deriveThinkingEnabled(model, reasoningEffortByModel),
    // A search sends the question to another service, so the setting of another chat doesn't apply.
    ...(runsOnOwnServer(model) && { webSearchEnabled: modelHasNativeWebSearch(model) }),
  };
}

export function defaultModelChoice(state: ChatState): ModelChoice {
  return modelChoice(resolveDefaultModel(), state);
}

/** Also resets web search, which is on by default if the model can search the web itself. */
export function modelChoiceWithSearch(
  model: ModelDescriptor,
  state: ChatState,
): ModelChoice & Pick<ChatState, 'webSearchEnabled'> {
  return { ...modelChoice(model, state), webSearchEnabled: modelHasNativeWebSearch(model) };
}
