-- A nickname or an avatar that the operator has taken away: until it is given back, or its learner has chosen another.
CREATE TABLE taken_away (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  part TEXT NOT NULL CHECK (part IN ('nickname', 'avatar')),
  value TEXT NOT NULL,
  PRIMARY KEY (user_id, part)
) STRICT, WITHOUT ROWID;
