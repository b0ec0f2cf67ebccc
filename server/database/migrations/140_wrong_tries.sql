CREATE TABLE wrong_try (
  kind TEXT NOT NULL,
  secret_id INTEGER NOT NULL,
  network TEXT NOT NULL,
  tries INTEGER NOT NULL,
  tried_at INTEGER NOT NULL,
  PRIMARY KEY (kind, secret_id, network)
) STRICT, WITHOUT ROWID;
CREATE INDEX wrong_try_by_time ON wrong_try (tried_at);

ALTER TABLE one_time_code DROP COLUMN tries;
ALTER TABLE user DROP COLUMN password_failures;
ALTER TABLE user DROP COLUMN password_failed_at;
