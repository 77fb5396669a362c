import type { ModelDescriptor } from '../../foundation/records/model';
import { cloudModelIdOf, DEFAULT_CLOUD_MODEL_ID, isProviderOwnId } from './modelIds';

/** The other providers follow in the order of the catalogue. */
const PROVIDER_DISPLAY_ORDER = ['openai', 'deepseek', 'xai', 'anthropic', 'google'];

/** These models are in the catalogue, so that old conversations can show their names, but they are never offered. */
const HIDDEN_MODEL_IDS = ['gpt-6-astra'];

/** Compares by provider, then puts the default model first. Other models of a provider keep their order. */
export function compareByProviderOrder(a: ModelDescriptor, b: ModelDescriptor): number {
  return providerRank(a) - providerRank(b) || Number(isDefaultModel(b)) - Number(isDefaultModel(a));
}

export function isModelVisible(model: ModelDescriptor): boolean {
  if (!isVisibleModelId(cloudModelIdOf(model))) return false;
  const id = normalized(model.id);
  return !isProviderOwnId(id) || !HIDDEN_MODEL_IDS.some((hidden) => id.endsWith(`-${hidden}`));
}

/** Expects the id that a server or provider uses, without any prefix of the catalogue. */
export function isVisibleModelId(modelId: string): boolean {
  return !HIDDEN_MODEL_IDS.includes(normalized(modelId));
}

function providerRank(model: ModelDescriptor): number {
  const index = PROVIDER_DISPLAY_ORDER.indexOf(normalized(model.provider));
  return index < 0 ? PROVIDER_DISPLAY_ORDER.length : index;
}

function isDefaultModel(model: ModelDescriptor): boolean {
  return normalized(cloudModelIdOf(model)) === DEFAULT_CLOUD_MODEL_ID;
}

function normalized(text: string): string {
  return text.trim().toLowerCase();
}
