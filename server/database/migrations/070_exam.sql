-- The papers that are offered now, each as it was compiled.
CREATE TABLE exam_paper (
  id INTEGER PRIMARY KEY,
  digest TEXT NOT NULL,
  record TEXT NOT NULL
) STRICT;

-- Questions as they were when a session ended or a learner kept one. A correction makes a new row; none ever changes.
CREATE TABLE exam_question (
  id INTEGER PRIMARY KEY,
  digest TEXT NOT NULL UNIQUE,
  paper_id INTEGER NOT NULL,
  exam_type_id INTEGER NOT NULL,
  year INTEGER NOT NULL,
  source_type TEXT NOT NULL,
  section_code TEXT NOT NULL,
  -- Without blanks, for searches.
  stem TEXT NOT NULL,
  record TEXT NOT NULL
) STRICT;

-- Phones keep queues under a session's id, so none is given twice. Times are milliseconds.
CREATE TABLE exam_session (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  mode TEXT NOT NULL,
  exam_type_id INTEGER NOT NULL,
  -- 0 for a drill that was drawn from several papers.
  paper_id INTEGER NOT NULL,
  -- Empty for a whole paper.
  section_code TEXT NOT NULL,
  title TEXT NOT NULL,
  paper_year INTEGER NOT NULL,
  source_type TEXT NOT NULL,
  entry_section_id INTEGER NOT NULL,
  revision TEXT NOT NULL,
  current_item_id INTEGER NOT NULL,
  current_no INTEGER NOT NULL,
  started_at INTEGER NOT NULL,
  touched_at INTEGER NOT NULL,
  expires_at INTEGER,
  ended_at INTEGER,
  ended_by TEXT,
  -- The tally, as JSON, once it has ended.
  result TEXT
) STRICT;
CREATE INDEX exam_session_of_user ON exam_session (user_id, paper_id);
CREATE INDEX exam_session_running ON exam_session (user_id) WHERE ended_at IS NULL;
CREATE UNIQUE INDEX exam_session_unfinished ON exam_session (user_id, paper_id, section_code)
  WHERE ended_at IS NULL AND mode <> 'special';

-- One row for each item that has ever belonged to a session, answered or not.
CREATE TABLE exam_answer (
  id INTEGER PRIMARY KEY,
  session_id INTEGER NOT NULL REFERENCES exam_session (id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  item_id INTEGER NOT NULL,
  answer TEXT NOT NULL DEFAULT '',
  cost_ms INTEGER NOT NULL DEFAULT 0,
  marked INTEGER NOT NULL DEFAULT 0,
  -- Written when the session ends, for the items that it has then.
  no INTEGER,
  question_id INTEGER REFERENCES exam_question (id),
  verdict TEXT,
  UNIQUE (session_id, item_id)
) STRICT;
CREATE INDEX exam_answer_of_user ON exam_answer (user_id, item_id);

-- The drill that last drew an item. It stays when that drill is dropped.
CREATE TABLE exam_draw (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  item_id INTEGER NOT NULL,
  session_id INTEGER NOT NULL,
  PRIMARY KEY (user_id, item_id)
) STRICT, WITHOUT ROWID;

-- The list hides the ids that it has removed, so none is given twice.
CREATE TABLE exam_favorite (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  item_id INTEGER NOT NULL,
  question_id INTEGER NOT NULL REFERENCES exam_question (id),
  -- Where it was kept.
  session_id INTEGER NOT NULL,
  question_no INTEGER NOT NULL,
  is_special INTEGER NOT NULL,
  created_at INTEGER NOT NULL,
  UNIQUE (user_id, item_id)
) STRICT;
