/*
 * Stores committee presets in one table through three statements that are prepared once and
 * reused. Every write goes through toRow, which turns an input into a full row, so the upsert gets
 * a value for each column.
 */
import type { Database } from 'better-sqlite3';
import type { CommitteePresetInput, CommitteePresetRow } from '../../common/bridge/bridgeTypes';
import { upsertSql } from './rowChanges';

export function createCommitteePresetsRepository(db: Database) {
  const selectAll = db.prepare<[], CommitteePresetRow>(
    'SELECT * FROM committee_presets ORDER BY sort_order, created_at',
  );
  // The sample row serves only for its keys, so the SQL names exactly the columns that toRow
  // fills.
  const columns = Object.keys(toRow({ id: '', name: '', model_ids_json: '' }));
  const upsert = db.prepare(upsertSql('committee_presets', columns, ['created_at']));
  const deleteRow = db.prepare('DELETE FROM committee_presets WHERE id = ?');

  return {
    list: () => selectAll.all(),

    upsert(input: CommitteePresetInput): void {
      upsert.run(toRow(input));
    },

    delete(id: string): void {
      deleteRow.run(id);
    },
  };
}

function toRow(input: CommitteePresetInput): CommitteePresetRow {
  const now = new Date().toISOString();
  return {
    id: input.id,
    name: input.name,
    model_ids_json: input.model_ids_json,
    icon: input.icon ?? 'star',
    sort_order: input.sort_order ?? 0,
    created_at: now,
    updated_at: now,
  };
}
