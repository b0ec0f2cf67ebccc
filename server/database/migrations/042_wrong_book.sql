-- Every row of an error book, of whatever kind, takes its id from here: the app deletes rows by their ids alone.
CREATE TABLE wrong_row (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE
) STRICT;
CREATE INDEX wrong_row_of_user ON wrong_row (user_id);

CREATE TABLE wrong_word (
  id INTEGER PRIMARY KEY REFERENCES wrong_row (id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  entry_id INTEGER NOT NULL,
  -- The book of the last error; 0 for none.
  workbook_id INTEGER NOT NULL,
  wrong_count INTEGER NOT NULL,
  -- 'active' or 'cleared', and the business day on which it last became active.
  status TEXT NOT NULL,
  active_since TEXT NOT NULL,
  updatetime INTEGER NOT NULL,
  UNIQUE (user_id, entry_id)
) STRICT;
