ALTER TABLE conversations ADD COLUMN notebook_id TEXT;
