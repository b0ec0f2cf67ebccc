-- All that is kept of an event is that it came. What follows from it stands in other tables.
DROP TABLE usage_event;
CREATE TABLE usage_event (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  event_id TEXT NOT NULL,
  -- On which it came.
  day TEXT NOT NULL,
  PRIMARY KEY (user_id, event_id)
) STRICT, WITHOUT ROWID;
CREATE INDEX usage_event_by_day ON usage_event (day, user_id);
