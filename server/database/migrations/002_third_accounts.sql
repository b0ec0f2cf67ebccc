CREATE TABLE third_account (
  provider TEXT NOT NULL,
  subject TEXT NOT NULL,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  createtime INTEGER NOT NULL,
  PRIMARY KEY (provider, subject),
  UNIQUE (user_id, provider)
) STRICT, WITHOUT ROWID;

CREATE TABLE apple_challenge (
  id TEXT PRIMARY KEY,
  nonce TEXT NOT NULL,
  address TEXT NOT NULL,
  used INTEGER NOT NULL DEFAULT 0,
  createtime INTEGER NOT NULL
) STRICT, WITHOUT ROWID;
CREATE INDEX apple_challenge_by_time ON apple_challenge (createtime);
