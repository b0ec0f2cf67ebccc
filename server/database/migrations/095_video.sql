-- The stretch of a video or dialogue that a learner repeats.
CREATE TABLE listen_ab_setting (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  media_id INTEGER NOT NULL,
  a_ms INTEGER NOT NULL,
  b_ms INTEGER NOT NULL,
  PRIMARY KEY (user_id, media_id)
) STRICT, WITHOUT ROWID;

-- A word that was tapped in a video waits for its entry too, but for no book.
CREATE TABLE waiting_word_anew (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  workbook_id INTEGER REFERENCES workbook (id) ON DELETE CASCADE,
  word TEXT NOT NULL,
  createtime INTEGER NOT NULL,
  UNIQUE (workbook_id, word)
) STRICT;
INSERT INTO waiting_word_anew SELECT id, workbook_id, word, createtime FROM waiting_word;
DROP TABLE waiting_word;
ALTER TABLE waiting_word_anew RENAME TO waiting_word;
CREATE INDEX waiting_word_by_text ON waiting_word (word);
CREATE UNIQUE INDEX waiting_word_of_no_book ON waiting_word (word) WHERE workbook_id IS NULL;
