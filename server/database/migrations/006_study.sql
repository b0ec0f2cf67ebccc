-- One row a learner; a learner without a row has the defaults.
CREATE TABLE study_setting (
  user_id INTEGER PRIMARY KEY REFERENCES user (id) ON DELETE CASCADE,
  daily_goal INTEGER NOT NULL,
  filter_mode INTEGER NOT NULL,
  sort_order TEXT NOT NULL,
  group_size INTEGER NOT NULL,
  auto_pronounce INTEGER NOT NULL,
  show_kana_stroke INTEGER NOT NULL
) STRICT;

CREATE TABLE seen_guide (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  guide TEXT NOT NULL,
  PRIMARY KEY (user_id, guide)
) STRICT, WITHOUT ROWID;

-- What was learned, day by day. Rows are only ever added: statistics, streaks, boards and rewards are sums over them.
CREATE TABLE study_event (
  id INTEGER PRIMARY KEY,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  -- Business day, such as 2026-12-26.
  day TEXT NOT NULL,
  kind TEXT NOT NULL,
  amount INTEGER NOT NULL,
  -- The dictionary entry or exam question it is about, and the wordbook it was learned from; 0 for none.
  target_id INTEGER NOT NULL DEFAULT 0,
  workbook_id INTEGER NOT NULL DEFAULT 0
) STRICT;
CREATE INDEX study_event_of_user ON study_event (user_id, kind, day, amount);
CREATE INDEX study_event_by_kind ON study_event (kind, day, user_id, amount);

-- Learners that a fresh install begins with. Their practice is written up to this day.
CREATE TABLE sample_learner (
  user_id INTEGER PRIMARY KEY REFERENCES user (id) ON DELETE CASCADE,
  person_id INTEGER NOT NULL UNIQUE,
  practised_until TEXT NOT NULL,
  -- An average day of theirs, and how often they have one, in percent.
  words_a_day INTEGER NOT NULL,
  points_a_day INTEGER NOT NULL,
  minutes_a_day INTEGER NOT NULL,
  active_percent INTEGER NOT NULL
) STRICT;
