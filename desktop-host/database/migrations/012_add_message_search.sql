-- The messages repository updates this index. There are no triggers.
CREATE VIRTUAL TABLE IF NOT EXISTS messages_fts USING fts5 (
  content,
  content = 'messages',
  tokenize = 'unicode61 remove_diacritics 2'
);

INSERT INTO messages_fts (messages_fts) VALUES ('rebuild');
