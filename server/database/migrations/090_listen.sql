-- The material itself lies in content/compiled/listening.json, whose ids never change. A `kind` says which of them is meant.

CREATE TABLE listen_star (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  kind TEXT NOT NULL CHECK (kind IN ('scene', 'topic', 'media', 'article')),
  target_id INTEGER NOT NULL,
  PRIMARY KEY (user_id, kind, target_id)
) STRICT, WITHOUT ROWID;

CREATE TABLE listen_history (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  kind TEXT NOT NULL CHECK (kind IN ('media', 'article')),
  target_id INTEGER NOT NULL,
  -- Visits in which something was played or recorded.
  times INTEGER NOT NULL,
  -- The material was opened again, and nothing has been practised since.
  is_reopened INTEGER NOT NULL,
  last_time INTEGER NOT NULL,
  -- Orders a learner's rows within one second.
  turn INTEGER NOT NULL,
  PRIMARY KEY (user_id, kind, target_id)
) STRICT, WITHOUT ROWID;

CREATE TABLE listen_recorded_line (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  line_id INTEGER NOT NULL,
  PRIMARY KEY (user_id, line_id)
) STRICT, WITHOUT ROWID;

-- Who has practised a material, or anything in a scene or group.
CREATE TABLE listen_practiser (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  kind TEXT NOT NULL CHECK (kind IN ('group', 'scene', 'media', 'article')),
  target_id INTEGER NOT NULL,
  PRIMARY KEY (user_id, kind, target_id)
) STRICT, WITHOUT ROWID;

-- Their number, kept by triggers so that it also falls when an account is deleted.
CREATE TABLE listen_heat (
  kind TEXT NOT NULL,
  target_id INTEGER NOT NULL,
  learners INTEGER NOT NULL,
  PRIMARY KEY (kind, target_id)
) STRICT, WITHOUT ROWID;

CREATE TRIGGER listen_heat_rises AFTER INSERT ON listen_practiser BEGIN
  INSERT INTO listen_heat VALUES (NEW.kind, NEW.target_id, 1) ON CONFLICT DO UPDATE SET learners = learners + 1;
END;

CREATE TRIGGER listen_heat_falls AFTER DELETE ON listen_practiser BEGIN
  UPDATE listen_heat SET learners = learners - 1 WHERE kind = OLD.kind AND target_id = OLD.target_id;
END;

CREATE TABLE follow_setting (
  user_id INTEGER PRIMARY KEY REFERENCES user (id) ON DELETE CASCADE,
  -- As JSON: the server only keeps it.
  setting TEXT NOT NULL
) STRICT;

CREATE TABLE listen_share (
  code TEXT PRIMARY KEY,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  kind TEXT NOT NULL CHECK (kind IN ('scene', 'media', 'article')),
  target_id INTEGER NOT NULL,
  expires_at INTEGER NOT NULL
) STRICT, WITHOUT ROWID;
CREATE INDEX listen_share_of_user ON listen_share (user_id, expires_at);
