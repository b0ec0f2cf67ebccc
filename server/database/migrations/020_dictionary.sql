-- The digest of the file that the dictionary was filled from; one row, or none.
CREATE TABLE dictionary_file (
  digest TEXT NOT NULL
) STRICT;

-- Filled anew when that file has changed. Ids never change: what learners add to a word names its entry by them.
CREATE TABLE dictionary_entry (
  id INTEGER PRIMARY KEY,
  record TEXT NOT NULL,
  digest TEXT NOT NULL
) STRICT;

-- A part of speech of an entry, as search results show it. The lower the spot, the earlier it comes among equal matches.
CREATE TABLE dictionary_part (
  spot INTEGER PRIMARY KEY,
  entry_id INTEGER NOT NULL REFERENCES dictionary_entry (id) ON DELETE CASCADE,
  hit TEXT NOT NULL
) STRICT;
CREATE INDEX dictionary_part_of_entry ON dictionary_part (entry_id, spot);

-- Every text that leads to an entry, sorted: one range holds all that begins with what was typed.
CREATE TABLE dictionary_key (
  language TEXT NOT NULL,
  text TEXT NOT NULL,
  kind INTEGER NOT NULL,
  spot INTEGER NOT NULL,
  PRIMARY KEY (language, text, kind, spot)
) STRICT, WITHOUT ROWID;

-- The first results for beginnings that lead to more words than can be ranked between two keystrokes.
CREATE TABLE dictionary_crowd (
  id INTEGER PRIMARY KEY,
  language TEXT NOT NULL,
  text TEXT NOT NULL,
  total INTEGER NOT NULL,
  exact INTEGER NOT NULL,
  spots BLOB NOT NULL,
  UNIQUE (language, text)
) STRICT;
