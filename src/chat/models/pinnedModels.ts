import { getBrowserStorage, writeAccountStorage } from '../../foundation/account/accountStorage';
import { currentAccountScope } from '../../foundation/account/currentAccountScope';
import { CLOUD_MODEL_PREFIX } from '../../foundation/api/cloudModels';
import { dbService } from '../../persistence/dbService';
import { LEGACY_MODEL_ID_MAP } from './legacyModelIds';
import { MODEL_CATALOG } from './modelCatalog';
import { isProviderOwnId } from './modelIds';

export const PINNED_MODELS_KEY = 'quorvanel:pinned-models';

export const DEFAULT_PINNED_MODEL_IDS: readonly string[] = [
  'cloud-gpt-5.6-luna',
  'cloud-deepseek-v4-flash',
  'cloud-grok-4.6',
  'cloud-claude-sonnet-4-6',
  'cloud-claude-opus-4-8',
  'cloud-gemini-3.1-pro',
];

/**
 * Earlier defaults. A stored list with the same members was never the user's choice, so it becomes the current default.
 */
const LEGACY_DEFAULT_PINNED_LISTS: readonly (readonly string[])[] = [
  [
    'cloud-gpt-5.6-sol',
    'cloud-deepseek-v4-flash',
    'cloud-grok-4.6',
    'cloud-claude-sonnet-4-6',
    'cloud-claude-opus-4-8',
    'cloud-gemini-3.1-pro',
  ],
];

/** Returns the valid pins of a stored list, or null if the list is unusable. */
export function normalizePinnedModelIds(value: unknown): string[] | null {
  if (!Array.isArray(value)) return null;
  const currentIds = value
    .filter((id): id is string => typeof id === 'string')
    .map((id) => LEGACY_MODEL_ID_MAP.get(id) ?? id);
  const isKnown = (id: string) => isProviderOwnId(id) || MODEL_CATALOG.some((model) => model.id === id);
  // An empty list is valid: the user has unpinned everything.
  if (value.length > 0 && !currentIds.some(isKnown)) return null;
  // Other cloud models may be in the server's list, which loads later.
  const ids = [...new Set(currentIds)].filter((id) => isKnown(id) || id.startsWith(CLOUD_MODEL_PREFIX));
  const isDefault = [DEFAULT_PINNED_MODEL_IDS, ...LEGACY_DEFAULT_PINNED_LISTS].some((list) =>
    hasSameMembers(ids, list),
  );
  return isDefault ? [...DEFAULT_PINNED_MODEL_IDS] : ids;
}

export function parsePinnedModelIds(text: string | null): string[] | null {
  if (!text) return null;
  try {
    return normalizePinnedModelIds(JSON.parse(text));
  } catch {
    // Treated as if nothing was stored.
    return null;
  }
}

/** Saves in the background. If that fails, the pins on screen stay as the user set them. */
export function persistPinnedModelIds(ids: readonly string[]): void {
  const scope = currentAccountScope();
  if (!scope) return;
  if (dbService.isAvailable) {
    dbService.pinnedModels.set([...ids]).catch((error: unknown) => {
      console.error('[ModelsStore] Failed to persist account pinned models:', error);
    });
  } else if (!writeAccountStorage(getBrowserStorage(), PINNED_MODELS_KEY, scope, JSON.stringify(ids))) {
    console.error('[ModelsStore] Failed to persist account pinned models');
  }
}

function hasSameMembers(ids: readonly string[], list: readonly string[]): boolean {
  return ids.length === list.length && list.every((id) => ids.includes(id));
}
