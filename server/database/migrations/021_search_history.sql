-- What a learner looked up, one row for each entry: looking it up again gives it a new, higher id. A text that had no entry stands in
-- `query`, with entry 0.
CREATE TABLE search_history (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  entry_id INTEGER NOT NULL,
  query TEXT NOT NULL,
  query_type TEXT NOT NULL,
  createtime INTEGER NOT NULL,
  UNIQUE (user_id, entry_id, query)
) STRICT;
CREATE INDEX search_history_by_time ON search_history (createtime, entry_id);
