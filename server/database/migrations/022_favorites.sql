CREATE TABLE favorite_folder (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  name TEXT NOT NULL,
  color TEXT NOT NULL,
  type TEXT NOT NULL,
  -- When a word last went into it: the star uses the folder that was used last.
  used_at INTEGER NOT NULL
) STRICT;
CREATE INDEX favorite_folder_of_user ON favorite_folder (user_id, used_at);

CREATE TABLE favorite_word (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  folder_id INTEGER NOT NULL REFERENCES favorite_folder (id) ON DELETE CASCADE,
  entry_id INTEGER NOT NULL,
  UNIQUE (folder_id, entry_id)
) STRICT;
CREATE INDEX favorite_word_of_entry ON favorite_word (entry_id, folder_id);
