import type { Database } from 'better-sqlite3';
import type { CommitteePresetInput, CommitteePresetRow } from '../../common/bridge/bridgeTypes';

export function createCommitteePresetsRepository(db: Database) {
  const selectAll = db.prepare<[], CommitteePresetRow>(
    'SELECT * FROM committee_presets ORDER BY sort_order, created_at',
  );
  const upsert = db.prepare(`
    INSERT INTO committee_presets (id, name, model_ids_json, icon, sort_order)
    VALUES (@id, @name, @model_ids_json, @icon, @sort_order)
    ON CONFLICT (id) DO UPDATE SET
      name = excluded.name, model_ids_json = excluded.model_ids_json, icon = excluded.icon,
      sort_order = excluded.sort_order, updated_at = @now
  `);
  const deleteRow = db.prepare('DELETE FROM committee_presets WHERE id = ?');

  return {
    list: () => selectAll.all(),

    upsert(input: CommitteePresetInput): void {
      upsert.run({
        id: input.id,
        name: input.name,
        model_ids_json: input.model_ids_json,
        icon: input.icon ?? 'star',
        sort_order: input.sort_order ?? 0,
        now: new Date().toISOString(),
      });
    },

    delete(id: string): void {
      deleteRow.run(id);
    },
  };
}
