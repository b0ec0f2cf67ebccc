CREATE TABLE qa_question (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  tag_id INTEGER NOT NULL,
  -- Points for a best answer have been given, also if that answer is gone by now.
  rewarded INTEGER NOT NULL DEFAULT 0,
  createtime INTEGER NOT NULL,
  -- JSON list of addresses below the origin.
  images TEXT NOT NULL,
  title TEXT NOT NULL,
  content TEXT NOT NULL
) STRICT;
CREATE INDEX qa_question_latest ON qa_question (createtime);
CREATE INDEX qa_question_of_user ON qa_question (user_id);

CREATE TABLE qa_answer (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  question_id INTEGER NOT NULL REFERENCES qa_question (id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  is_best INTEGER NOT NULL DEFAULT 0,
  content TEXT NOT NULL,
  createtime INTEGER NOT NULL
) STRICT;
CREATE INDEX qa_answer_of_question ON qa_answer (question_id, is_best);
CREATE INDEX qa_answer_of_user ON qa_answer (user_id);

-- The id says in which order they were kept.
CREATE TABLE qa_favorite (
  id INTEGER PRIMARY KEY,
  target_id INTEGER NOT NULL REFERENCES qa_question (id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  UNIQUE (target_id, user_id)
) STRICT;
CREATE INDEX qa_favorite_of_user ON qa_favorite (user_id);

CREATE TABLE qa_view (
  target_id INTEGER NOT NULL REFERENCES qa_question (id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  PRIMARY KEY (target_id, user_id)
) STRICT, WITHOUT ROWID;
CREATE INDEX qa_view_of_user ON qa_view (user_id);

CREATE TABLE qa_question_like (
  target_id INTEGER NOT NULL REFERENCES qa_question (id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  PRIMARY KEY (target_id, user_id)
) STRICT, WITHOUT ROWID;
CREATE INDEX qa_question_like_of_user ON qa_question_like (user_id);

CREATE TABLE qa_answer_like (
  target_id INTEGER NOT NULL REFERENCES qa_answer (id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  PRIMARY KEY (target_id, user_id)
) STRICT, WITHOUT ROWID;
CREATE INDEX qa_answer_like_of_user ON qa_answer_like (user_id);
