import type { DesktopSessionSnapshot, SessionModelEntry } from '../../../common/bridge/bridgeTypes';
import { runsOnOwnServer } from '../../chat/models/isOwnServer';
import type { ModelDescriptor } from '../../foundation/records/model';

// The host refuses a snapshot that exceeds these limits, and the popups would then have no account at all.
const MAX_ENTRIES = 500;
const MAX_TEXT_LENGTH = 256;
const MAX_PROVIDER_LENGTH = 128;

interface PublishedSession {
  catalog: readonly ModelDescriptor[];
  /** The models that the user can send text to, the best first. */
  usableTextModels: readonly ModelDescriptor[];
  pinnedModelIds: readonly string[];
  currentModel: ModelDescriptor;
  look: DesktopSessionSnapshot['look'];
}

/** Returns the data about the signed-in account that the popups get. */
export function buildSessionSnapshot({
  catalog,
  usableTextModels,
  pinnedModelIds,
  currentModel,
  look,
}: PublishedSession): DesktopSessionSnapshot {
  const usableIds = new Set(usableTextModels.map(({ id }) => id));
  const entries = catalog.filter(fitsSnapshot);
  // If the catalogue is too long, drops models that the user can't choose in the popups anyway.
  const kept =
    entries.length > MAX_ENTRIES
      ? [...entries.filter(({ id }) => usableIds.has(id)), ...entries.filter(({ id }) => !usableIds.has(id))]
      : entries;
  const current = [currentModel, ...usableTextModels].find((model) => usableIds.has(model.id) && fitsSnapshot(model));
  return {
    authenticated: true,
    catalog: kept.slice(0, MAX_ENTRIES).map((model): SessionModelEntry => ({ ...model })),
    pinnedModelIds: fittingIds(pinnedModelIds),
    availableApiModelIds: fittingIds(usableTextModels.filter(({ source }) => source === 'api-key').map(({ id }) => id)),
    currentModelId: current?.id ?? '',
    ownServerModelIds: fittingIds(usableTextModels.filter(runsOnOwnServer).map(({ id }) => id)),
    look,
  };
}

function fitsSnapshot({ id, displayName, provider }: ModelDescriptor): boolean {
  return (
    id.length <= MAX_TEXT_LENGTH && displayName.length <= MAX_TEXT_LENGTH && provider.length <= MAX_PROVIDER_LENGTH
  );
}

function fittingIds(ids: readonly string[]): string[] {
  return ids.filter((id) => id.length <= MAX_TEXT_LENGTH).slice(0, MAX_ENTRIES);
}
