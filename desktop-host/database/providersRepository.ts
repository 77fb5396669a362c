/*
 * Keeps provider configurations, their custom and discovered models, and the pinned models in one
 * database. `upsertProvider` encrypts a key before it writes the row, and `toProviderRow` decrypts
 * it on reading, so callers handle plain keys while the table holds `api_key_enc`.
 * `replaceConfiguration` builds on this and exchanges both model lists in the same transaction.
 * Pins don't depend on providers: they have their own order, and a mark in `app_settings` records
 * that the user has set the list.
 */
import type { Database } from 'better-sqlite3';
import type {
  CustomModelInput,
  CustomModelRow,
  DiscoveredModelRow,
  ProviderConfigurationInput,
  ProviderInput,
  ProviderRow,
} from '../../common/bridge/bridgeTypes';
import { errorMessage } from '../../common/errorMessage';
import type { StringEncryption } from '../platform/platform';
import { decryptProviderSecret, encryptProviderSecret } from './providerSecrets';
import { upsertSql } from './rowChanges';
import { ensureProviderEnabledColumn } from './schemaRepairs';

/**
 * A row as it is in the table, with the encrypted key as hex. It has to pass through
 * `toProviderRow` before a caller gets it.
 */
type StoredProvider = Omit<ProviderRow, 'api_key'> & { api_key_enc: string };

/**
 * Stores the providers that the user has API keys for, their models, and the pinned models. Keys are always encrypted
 * on the disk.
 */
export function createProvidersRepository(db: Database, encryption: StringEncryption, platform = process.platform) {
  // Must run before the statements below are prepared, because SQLite refuses to prepare a
  // statement that names a missing column, and some of them name `enabled`.
  ensureProviderEnabledColumn(db);

  // The keys of search services are also stored here, but they aren't model providers.
  const selectProviders = db.prepare<[], StoredProvider>(
    "SELECT * FROM provider_configs WHERE provider NOT LIKE 'search:%' ORDER BY provider",
  );
  const selectProvider = db.prepare<[string], StoredProvider>('SELECT * FROM provider_configs WHERE provider = ?');
  // Takes the column names from a sample row, so the upsert covers each field that `toStored`
  // fills in.
  const columns = Object.keys(toStored({ id: '', provider: '', api_key: '' }, ''));
  // A provider that is already stored keeps its first id.
  const upsert = db.prepare(upsertSql('provider_configs', columns, ['id', 'created_at'], 'provider'));
  const setEnabled = db.prepare('UPDATE provider_configs SET enabled = ?, updated_at = ? WHERE provider = ?');
  const deleteProvider = db.prepare('DELETE FROM provider_configs WHERE provider = ?');

  const selectCustomModels = db.prepare<[string], CustomModelRow>(
    'SELECT * FROM custom_models WHERE provider_config_id = ? ORDER BY display_name',
  );
  const insertCustomModel = db.prepare(`
    INSERT INTO custom_models (id, provider_config_id, model_id, display_name, supports_thinking, created_at)
    VALUES (@id, @provider_config_id, @model_id, @display_name, @supports_thinking, @created_at)
  `);
  const deleteCustomModel = db.prepare('DELETE FROM custom_models WHERE provider_config_id = ? AND model_id = ?');
  const deleteCustomModels = db.prepare('DELETE FROM custom_models WHERE provider_config_id = ?');

  const selectDiscoveredModels = db.prepare<[string], DiscoveredModelRow>(
    'SELECT * FROM discovered_models WHERE provider_config_id = ? ORDER BY display_name, model_id',
  );
  const insertDiscoveredModel = db.prepare(`
    INSERT INTO discovered_models (
      id, provider_config_id, model_id, display_name, context_window, capabilities_json, discovered_at
    ) VALUES (
      @id, @provider_config_id, @model_id, @display_name, @context_window, @capabilities_json, @discovered_at
    )
  `);
  const deleteDiscoveredModels = db.prepare('DELETE FROM discovered_models WHERE provider_config_id = ?');

  const selectPins = db.prepare<[], string>('SELECT model_id FROM pinned_models ORDER BY sort_order').pluck();
  const insertPin = db.prepare('INSERT INTO pinned_models (model_id, sort_order, pinned_at) VALUES (?, ?, ?)');
  // `max` without GROUP BY gives one row even for an empty table. It is then NULL, and `coalesce`
  // makes the first place 0. After the places 0 and 1 comes 2. If the model is already pinned, the
  // insert is ignored.
  const appendPin = db.prepare(`
    INSERT OR IGNORE INTO pinned_models (model_id, sort_order, pinned_at)
    SELECT ?, coalesce(max(sort_order) + 1, 0), ? FROM pinned_models
  `);
  const deletePin = db.prepare('DELETE FROM pinned_models WHERE model_id = ?');
  const deletePins = db.prepare('DELETE FROM pinned_models');
  // Can run repeatedly: a mark that exists only gets a new time.
  const markPinsCustomized = db.prepare(`
    INSERT INTO app_settings (key, value, updated_at) VALUES ('models.pinned-models-customized.v1', 'true', ?)
    ON CONFLICT (key) DO UPDATE SET value = excluded.value, updated_at = excluded.updated_at
  `);

  /**
   * Returns a provider without its key if the key can't be decrypted, for example after a reset of the keyring. The
   * user has to enter it again. Throwing would hide all other providers.
   */
  function toProviderRow({ api_key_enc, ...row }: StoredProvider): ProviderRow {
    try {
      return { ...row, api_key: decryptProviderSecret(api_key_enc, encryption, platform) };
    } catch (error) {
      console.warn(`[providers.repo] The key of "${row.provider}" has to be entered again:`, errorMessage(error));
      // Only the returned row changes. The table keeps the encrypted key and `is_verified`, so
      // both appear again if decryption works later.
      return { ...row, api_key: '', is_verified: 0 };
    }
  }

  // Also finds the search services that `listProviders` leaves out.
  function getByProvider(provider: string): ProviderRow | null {
    const stored = selectProvider.get(provider);
    return stored ? toProviderRow(stored) : null;
  }

  function upsertProvider(input: ProviderInput): ProviderRow | null {
    // The arguments are evaluated first, so if the key can't be encrypted, this throws before the
    // table is touched.
    upsert.run(toStored(input, encryptProviderSecret(input.api_key, encryption, platform)));
    // Reads by provider and not by `input.id`, because a stored provider keeps its id: after an
    // upsert with the id 'second', the row may still be 'first'.
    return getByProvider(input.provider);
  }

  return {
    getByProvider,
    upsertProvider,
    listProviders: () => selectProviders.all().map(toProviderRow),

    replaceConfiguration: db.transaction((input: ProviderConfigurationInput): ProviderRow | null => {
      const provider = upsertProvider(input);
      // Throwing rolls the transaction back, including the upsert. A failing insert below does the
      // same, so the former models remain.
      if (!provider) throw new Error(`Provider configuration was not stored: ${input.provider}`);
      const now = new Date().toISOString();

      // The models belong to the id that is really stored, so `provider.id` is used from here on
      // and not `input.id`. The old models go first, because the new ids count from 0 again and
      // would repeat theirs, such as `first:custom:0`.
      deleteCustomModels.run(provider.id);
      for (const [index, model] of distinctModels(input.custom_models).entries()) {
        // Values of `supports_thinking` other than 1 are stored as 0.
        insertCustomModel.run({
          id: `${provider.id}:custom:${index}`,
          provider_config_id: provider.id,
          model_id: model.model_id,
          display_name: model.display_name,
          supports_thinking: model.supports_thinking === 1 ? 1 : 0,
          created_at: now,
        });
      }

      deleteDiscoveredModels.run(provider.id);
      for (const [index, model] of distinctModels(input.discovered_models).entries()) {
        // Checks the type at run time too, so `['vision', 'vision', ' ', 7]` ends up as
        // `["vision"]` once the Set has removed the duplicate. The kept texts aren't trimmed.
        const capabilities = model.capabilities.filter((item) => typeof item === 'string' && item.trim());
        // A missing context window is stored as 0. Fractions are rounded and negative numbers
        // raised to 0, so the column gets whole numbers from 0 up.
        insertDiscoveredModel.run({
          id: `${provider.id}:discovered:${index}`,
          provider_config_id: provider.id,
          model_id: model.model_id,
          display_name: model.display_name,
          context_window: Math.max(0, Math.round(model.context_window ?? 0)),
          capabilities_json: JSON.stringify([...new Set(capabilities)]),
          discovered_at: now,
        });
      }
      return provider;
    }),

    setProviderEnabled(provider: string, enabled: boolean): void {
      const { changes } = setEnabled.run(enabled ? 1 : 0, new Date().toISOString(), provider);
      // The upsert relies on `provider` being unique, so one row changes if the provider is
      // stored, and none otherwise.
      if (changes !== 1) throw new Error(`Provider configuration not found: ${provider}`);
    },

    /** Also deletes the provider's models. */
    deleteProvider(provider: string): void {
      deleteProvider.run(provider);
    },

    listCustomModels: (providerConfigId: string) => selectCustomModels.all(providerConfigId),

    // Stores the id and the texts as they are given, without the trimming and the removal of
    // duplicates in `replaceConfiguration`.
    addCustomModel(input: CustomModelInput): void {
      insertCustomModel.run({
        id: input.id,
        provider_config_id: input.provider_config_id,
        model_id: input.model_id,
        display_name: input.display_name,
        supports_thinking: input.supports_thinking ?? 0,
        created_at: new Date().toISOString(),
      });
    },

    removeCustomModel(providerConfigId: string, modelId: string): void {
      deleteCustomModel.run(providerConfigId, modelId);
    },

    listDiscoveredModels: (providerConfigId: string) => selectDiscoveredModels.all(providerConfigId),

    listPinnedModelIds: () => selectPins.all(),

    /** Stores the user's list. From now on it replaces the default pins, even if it is empty. */
    setPinnedModelIds: db.transaction((modelIds: string[]): void => {
      const now = new Date().toISOString();
      // The old pins are deleted in the same transaction, so they come back if an insert fails.
      deletePins.run();
      // A Set keeps the first position of a repeated id, so `['c', 'a', 'c']` is stored as c at 0
      // and a at 1.
      for (const [index, modelId] of [...new Set(modelIds)].entries()) insertPin.run(modelId, index, now);
      markPinsCustomized.run(now);
    }),

    /** Appends the model. A model that is already pinned keeps its place. */
    pinModel(modelId: string): void {
      appendPin.run(modelId, new Date().toISOString());
    },

    // The other pins keep their numbers. A gap doesn't matter, because only the order is read. The
    // mark for a customized list isn't touched.
    unpinModel(modelId: string): void {
      deletePin.run(modelId);
    },
  };
}

/**
 * Fields that the input lacks get defaults here, and the upsert writes these over the stored
 * values: without `enabled`, a disabled provider is enabled again. `created_at` is always the
 * current time, but counts only for a new row.
 */
function toStored(input: ProviderInput, encryptedKey: string): StoredProvider {
  const now = new Date().toISOString();
  return {
    id: input.id,
    provider: input.provider,
    api_key_enc: encryptedKey,
    base_url: input.base_url ?? null,
    is_verified: input.is_verified ?? 0,
    enabled: input.enabled ?? 1,
    created_at: now,
    updated_at: now,
  };
}

/** Returns the first entry of each model id, with trimmed texts. Models without a name get their id as the name. */
function distinctModels<Model extends { model_id: string; display_name: string }>(models: Model[]): Model[] {
  // A Map keeps the order of insertion, so the indexes in the model ids follow the order of the
  // input.
  const byId = new Map<string, Model>();
  for (const model of models) {
    // Trims before comparing, so that ' a ' and 'a' count as one model.
    const modelId = model.model_id.trim();
    if (!modelId || byId.has(modelId)) continue;
    byId.set(modelId, { ...model, model_id: modelId, display_name: model.display_name.trim() || modelId });
  }
  return [...byId.values()];
}
