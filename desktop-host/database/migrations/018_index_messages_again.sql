-- `enableShrinking` has just moved the messages of old files, and the index refers to their places.
INSERT INTO messages_fts (messages_fts) VALUES ('rebuild');
