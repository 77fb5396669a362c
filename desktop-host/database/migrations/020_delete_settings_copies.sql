-- Earlier releases also stored the settings here. The copy would keep texts that the user deletes later.
DELETE FROM app_settings WHERE key IN (
  'app-settings.v1',
  'quorvanel:global-model-id',
  'quorvanel:thinking-enabled',
  'quorvanel:reasoning-effort-by-model'
);
