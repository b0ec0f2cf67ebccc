CREATE TABLE handwriting_session (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE
) STRICT;
CREATE INDEX handwriting_session_of_user ON handwriting_session (user_id);

-- The last playlist of each range. A new one replaces the row, so the highest id is the one that was opened last.
CREATE TABLE walkman_playlist (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  word_range TEXT NOT NULL,
  -- 0 for the ranges that belong to no book.
  workbook_id INTEGER NOT NULL,
  -- A JSON list.
  entry_ids TEXT NOT NULL,
  -- Places in the range: where the next playlist begins, and where it will once this one was played.
  next_start INTEGER NOT NULL,
  start_when_played INTEGER NOT NULL,
  UNIQUE (user_id, word_range, workbook_id)
) STRICT;
