/*
 * Converts committee presets between their database row and the record used in the app, with the
 * model ids kept as JSON text in one column.
 */
import type { CommitteePresetInput, CommitteePresetRow } from '../../../common/bridge/bridgeTypes';
import type { CommitteePreset } from '../../foundation/records/committeePreset';
import { parseTextListColumn } from './columns';

/** Built-in presets are never stored. */
export function rowToCommitteePreset(row: CommitteePresetRow): CommitteePreset {
  return {
    id: row.id,
    name: row.name,
    description: '',
    modelIds: parseTextListColumn(row.model_ids_json),
    icon: row.icon,
    isBuiltIn: false,
  };
}

/**
 * The description has no column, so a preset that is stored and read back has an empty one.
 */
export function committeePresetToRow(preset: CommitteePreset): Required<CommitteePresetInput> {
  return {
    id: preset.id,
    name: preset.name,
    model_ids_json: JSON.stringify(preset.modelIds),
    icon: preset.icon,
    sort_order: 0,
  };
}
