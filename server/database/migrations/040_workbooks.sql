-- Phones name books by their id in what they store: an id is never used again, and a deleted book keeps its row.
CREATE TABLE workbook (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  -- A book of the catalogue has a key, its place in the catalogue and the digest of what it was filled from; any other has an owner.
  key TEXT UNIQUE,
  place INTEGER NOT NULL DEFAULT 0,
  digest TEXT NOT NULL DEFAULT '',
  user_id INTEGER REFERENCES user (id) ON DELETE CASCADE,
  title TEXT NOT NULL,
  description TEXT NOT NULL DEFAULT '',
  cover TEXT NOT NULL DEFAULT '',
  category TEXT NOT NULL DEFAULT '',
  category_secondary TEXT NOT NULL DEFAULT '',
  -- 5 to 1; 0 outside the levels.
  level INTEGER NOT NULL DEFAULT 0,
  is_public INTEGER NOT NULL DEFAULT 0,
  allow_collect INTEGER NOT NULL DEFAULT 0,
  deleted INTEGER NOT NULL DEFAULT 0,
  -- Kept by the triggers below.
  member_count INTEGER NOT NULL DEFAULT 0,
  createtime INTEGER NOT NULL,
  updatetime INTEGER NOT NULL
) STRICT;
CREATE INDEX workbook_of_user ON workbook (user_id);

CREATE TABLE workbook_word (
  workbook_id INTEGER NOT NULL REFERENCES workbook (id) ON DELETE CASCADE,
  position INTEGER NOT NULL,
  entry_id INTEGER NOT NULL,
  -- 0 in a book without chapters.
  chapter_no INTEGER NOT NULL DEFAULT 0,
  PRIMARY KEY (workbook_id, position),
  UNIQUE (workbook_id, entry_id)
) STRICT, WITHOUT ROWID;

CREATE TABLE workbook_chapter (
  workbook_id INTEGER NOT NULL REFERENCES workbook (id) ON DELETE CASCADE,
  no INTEGER NOT NULL,
  title TEXT NOT NULL,
  PRIMARY KEY (workbook_id, no)
) STRICT, WITHOUT ROWID;

-- Who leaves a book keeps this row, for the sake of the generation.
CREATE TABLE workbook_member (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  workbook_id INTEGER NOT NULL REFERENCES workbook (id) ON DELETE CASCADE,
  joined INTEGER NOT NULL,
  -- Of a learner's joined books the one with the highest number is the current one.
  recency INTEGER NOT NULL,
  -- How often the learner has started the book anew.
  generation INTEGER NOT NULL DEFAULT 0,
  PRIMARY KEY (user_id, workbook_id)
) STRICT, WITHOUT ROWID;
CREATE INDEX workbook_member_of_book ON workbook_member (workbook_id);

CREATE TRIGGER workbook_member_added AFTER INSERT ON workbook_member BEGIN
  UPDATE workbook SET member_count = member_count + NEW.joined WHERE id = NEW.workbook_id;
END;
CREATE TRIGGER workbook_member_changed AFTER UPDATE OF joined ON workbook_member BEGIN
  UPDATE workbook SET member_count = member_count + NEW.joined - OLD.joined WHERE id = NEW.workbook_id;
END;
CREATE TRIGGER workbook_member_removed AFTER DELETE ON workbook_member BEGIN
  UPDATE workbook SET member_count = member_count - OLD.joined WHERE id = OLD.workbook_id;
END;

CREATE TABLE word_state (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  entry_id INTEGER NOT NULL,
  familiarity INTEGER NOT NULL,
  mark_type TEXT NOT NULL,
  PRIMARY KEY (user_id, entry_id)
) STRICT, WITHOUT ROWID;

-- A word learned in one round of one book. Progress, today's count and what a task has left are all counted here.
CREATE TABLE learned_word (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  workbook_id INTEGER NOT NULL,
  generation INTEGER NOT NULL,
  entry_id INTEGER NOT NULL,
  day TEXT NOT NULL,
  PRIMARY KEY (user_id, workbook_id, generation, entry_id)
) STRICT, WITHOUT ROWID;

-- Written when a word is learned for the first time ever; it outlives books and their rounds.
CREATE TABLE word_review (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  entry_id INTEGER NOT NULL,
  learned_day TEXT NOT NULL,
  -- It was learned without a wrong answer.
  flawless INTEGER NOT NULL,
  due_day TEXT NOT NULL,
  PRIMARY KEY (user_id, entry_id)
) STRICT, WITHOUT ROWID;

-- Words that a learner has taken off the list of one day.
CREATE TABLE excluded_word (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  workbook_id INTEGER NOT NULL,
  day TEXT NOT NULL,
  entry_id INTEGER NOT NULL,
  PRIMARY KEY (user_id, workbook_id, day, entry_id)
) STRICT, WITHOUT ROWID;
