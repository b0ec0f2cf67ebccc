-- The words of a book that the dictionary has, so that a list of books need not count them.
ALTER TABLE workbook ADD COLUMN word_count INTEGER NOT NULL DEFAULT 0;
UPDATE workbook SET word_count = (
  SELECT COUNT(*) FROM workbook_word w JOIN dictionary_entry e ON e.id = w.entry_id WHERE w.workbook_id = workbook.id
);

-- The catalogue first, then the learners' books from the newest on.
CREATE INDEX workbook_in_order ON workbook (key IS NULL, place, id DESC);

CREATE TABLE collected_workbook (
  id INTEGER PRIMARY KEY,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  workbook_id INTEGER NOT NULL REFERENCES workbook (id) ON DELETE CASCADE,
  UNIQUE (user_id, workbook_id)
) STRICT;
CREATE INDEX collected_workbook_of_book ON collected_workbook (workbook_id);

-- A word that the owner wants in a book and the dictionary lacks.
CREATE TABLE waiting_word (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  workbook_id INTEGER NOT NULL REFERENCES workbook (id) ON DELETE CASCADE,
  word TEXT NOT NULL,
  createtime INTEGER NOT NULL,
  UNIQUE (workbook_id, word)
) STRICT;
CREATE INDEX waiting_word_by_text ON waiting_word (word);

-- The words of a stage that a learner has tapped away, as a JSON list: a word that joins the stage later is kept.
CREATE TABLE stage_choice (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  workbook_id INTEGER NOT NULL,
  stage_no INTEGER NOT NULL,
  dropped_ids TEXT NOT NULL,
  PRIMARY KEY (user_id, workbook_id, stage_no)
) STRICT, WITHOUT ROWID;

-- A word that leaves a book ends what anybody has open with it.
CREATE INDEX learning_task_of_book ON learning_task (workbook_id);
CREATE INDEX exercise_session_of_book ON exercise_session (workbook_id) WHERE status = 'ongoing';
