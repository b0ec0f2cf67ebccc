-- Judged answers by business day, added up when their session ends.
CREATE TABLE exam_day (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  day TEXT NOT NULL,
  family TEXT NOT NULL,
  section_code TEXT NOT NULL,
  answered INTEGER NOT NULL,
  right_count INTEGER NOT NULL,
  cost_ms INTEGER NOT NULL,
  PRIMARY KEY (user_id, day, family, section_code)
) STRICT, WITHOUT ROWID;

CREATE TABLE wrong_question (
  id INTEGER PRIMARY KEY REFERENCES wrong_row (id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  item_id INTEGER NOT NULL,
  -- 'section' for papers and subjects, 'special' for drills.
  tab TEXT NOT NULL,
  -- The latest error, and when its session ended. Times are milliseconds.
  answer_id INTEGER NOT NULL REFERENCES exam_answer (id) ON DELETE CASCADE,
  wrong_at INTEGER NOT NULL,
  created_at INTEGER NOT NULL,
  -- Since the row was made; `mastered` is whether the latest answer was right.
  wrong_count INTEGER NOT NULL DEFAULT 0,
  mastered INTEGER NOT NULL DEFAULT 0,
  UNIQUE (user_id, item_id, tab)
) STRICT;
CREATE INDEX wrong_question_of_answer ON wrong_question (answer_id);

CREATE TABLE wrong_question_attempt (
  answer_id INTEGER PRIMARY KEY REFERENCES exam_answer (id) ON DELETE CASCADE,
  wrong_id INTEGER NOT NULL REFERENCES wrong_question (id) ON DELETE CASCADE
) STRICT;
CREATE INDEX wrong_question_attempt_of_row ON wrong_question_attempt (wrong_id);
