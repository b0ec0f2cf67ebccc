-- Lists of ids and other records are JSON. A task's status is not kept: it follows from the learned words and the date.
CREATE TABLE learning_task (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  client_token TEXT NOT NULL,
  workbook_id INTEGER NOT NULL,
  generation INTEGER NOT NULL,
  day TEXT NOT NULL,
  mode TEXT NOT NULL,
  task_type TEXT NOT NULL,
  extra_count INTEGER NOT NULL,
  entry_order TEXT NOT NULL,
  shuffle_version TEXT NOT NULL,
  entry_ids TEXT NOT NULL,
  target_count INTEGER NOT NULL,
  skipped_count INTEGER NOT NULL,
  cancelled INTEGER NOT NULL DEFAULT 0,
  UNIQUE (user_id, client_token)
) STRICT;
CREATE INDEX learning_task_of_day ON learning_task (user_id, workbook_id, day);

-- The way to a classic task, or, of kind 'warmup', a look ahead at today's that binds nobody.
CREATE TABLE task_preparation (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  kind TEXT NOT NULL,
  client_token TEXT NOT NULL,
  workbook_id INTEGER NOT NULL,
  generation INTEGER NOT NULL,
  day TEXT NOT NULL,
  request TEXT NOT NULL,
  attempt_no INTEGER NOT NULL DEFAULT 1,
  -- Milliseconds.
  attempted_at INTEGER NOT NULL,
  state TEXT NOT NULL DEFAULT 'queued',
  retryable INTEGER NOT NULL DEFAULT 0,
  -- A ready one has a task, or the gate that stands in its place.
  task_id INTEGER,
  gate TEXT,
  first_group TEXT,
  UNIQUE (user_id, kind, client_token)
) STRICT;

-- Questions made ahead of their exercise.
CREATE TABLE prepared_group (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  token TEXT NOT NULL,
  scope TEXT NOT NULL,
  questions TEXT NOT NULL,
  expires_at INTEGER NOT NULL,
  UNIQUE (user_id, token)
) STRICT;

CREATE TABLE exercise_session (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  client_token TEXT NOT NULL,
  workbook_id INTEGER NOT NULL,
  task_id INTEGER NOT NULL,
  scope TEXT NOT NULL,
  has_bundle INTEGER NOT NULL,
  status TEXT NOT NULL DEFAULT 'ongoing',
  -- Milliseconds.
  started_at INTEGER NOT NULL
) STRICT;
CREATE UNIQUE INDEX exercise_session_by_token ON exercise_session (user_id, client_token) WHERE status <> 'cancelled';
CREATE INDEX exercise_session_of_task ON exercise_session (user_id, task_id);

CREATE TABLE exercise_question (
  session_id INTEGER NOT NULL REFERENCES exercise_session (id) ON DELETE CASCADE,
  no INTEGER NOT NULL,
  question TEXT NOT NULL,
  user_answer TEXT,
  cost_ms INTEGER,
  UNIQUE (session_id, no)
) STRICT;
