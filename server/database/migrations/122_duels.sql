CREATE TABLE pk_battle (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  match_mode TEXT NOT NULL,
  status TEXT NOT NULL,
  -- JSON: the questions with their right letters, and the trainer's answers (NULL between two learners).
  questions TEXT NOT NULL,
  trainer TEXT
) STRICT;

CREATE TABLE pk_player (
  battle_id INTEGER NOT NULL REFERENCES pk_battle (id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  is_left INTEGER NOT NULL,
  -- JSON, one for each question so far.
  answers TEXT NOT NULL DEFAULT '[]',
  -- When the next question was served; NULL until it is.
  served_ms INTEGER,
  called_ms INTEGER NOT NULL,
  -- JSON, written once at the end.
  result TEXT,
  PRIMARY KEY (battle_id, user_id)
) STRICT;
CREATE INDEX pk_player_of_user ON pk_player (user_id, result IS NULL);

CREATE TRIGGER pk_player_removed AFTER DELETE ON pk_player BEGIN
  DELETE FROM pk_battle WHERE id = OLD.battle_id AND NOT EXISTS (SELECT 1 FROM pk_player WHERE battle_id = OLD.battle_id);
END;

-- A learner's search for an opponent.
CREATE TABLE pk_match (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  match_mode TEXT NOT NULL,
  status TEXT NOT NULL,
  battle_id INTEGER NOT NULL DEFAULT 0,
  is_ai INTEGER NOT NULL DEFAULT 0,
  created_ms INTEGER NOT NULL,
  polled_ms INTEGER NOT NULL
) STRICT;
CREATE INDEX pk_match_of_user ON pk_match (user_id, status);
CREATE INDEX pk_match_searching ON pk_match (polled_ms) WHERE status = 'searching';

CREATE TABLE pk_record (
  user_id INTEGER PRIMARY KEY REFERENCES user (id) ON DELETE CASCADE,
  wins INTEGER NOT NULL,
  losses INTEGER NOT NULL,
  max_score INTEGER NOT NULL,
  -- NULL before the first ranked duel.
  rating INTEGER
) STRICT;
