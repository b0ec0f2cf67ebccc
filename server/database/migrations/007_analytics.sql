CREATE TABLE usage_event (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  event_id TEXT NOT NULL,
  event_name TEXT NOT NULL,
  occurred_at INTEGER NOT NULL,
  -- All other fields, as JSON.
  details TEXT NOT NULL,
  PRIMARY KEY (user_id, event_id)
) STRICT, WITHOUT ROWID;
