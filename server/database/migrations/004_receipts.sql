-- Answers of requests that must count once, however often a phone repeats them.
CREATE TABLE receipt (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  kind TEXT NOT NULL,
  client_token TEXT NOT NULL,
  body_hash BLOB NOT NULL,
  answer TEXT NOT NULL,
  createtime INTEGER NOT NULL,
  PRIMARY KEY (user_id, kind, client_token)
) STRICT, WITHOUT ROWID;
