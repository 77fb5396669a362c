-- No trigger keeps the index in step: the messages repository does.
CREATE VIRTUAL TABLE IF NOT EXISTS messages_fts USING fts5 (
  content,
  content = 'messages',
  tokenize = 'unicode61 remove_diacritics 2'
);

INSERT INTO messages_fts (messages_fts) VALUES ('rebuild');
