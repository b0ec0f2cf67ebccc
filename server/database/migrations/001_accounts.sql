CREATE TABLE user (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  mobile TEXT UNIQUE,
  password TEXT,
  -- Wrong passwords in a row and the time of the last one; too many of them close the password login for a day.
  password_failures INTEGER NOT NULL DEFAULT 0,
  password_failed_at INTEGER NOT NULL DEFAULT 0,
  locked INTEGER NOT NULL DEFAULT 0,
  nickname TEXT NOT NULL,
  avatar TEXT NOT NULL DEFAULT '',
  bio TEXT NOT NULL DEFAULT '',
  learning_goal TEXT NOT NULL DEFAULT '',
  gender INTEGER NOT NULL DEFAULT 0,
  birthday TEXT NOT NULL DEFAULT '',
  createtime INTEGER NOT NULL,
  updatetime INTEGER NOT NULL
) STRICT;

-- A login on one device: the device list, and with its ended rows the login log.
CREATE TABLE session (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  token_hash BLOB NOT NULL UNIQUE,
  login_type TEXT NOT NULL,
  device TEXT NOT NULL,
  ip TEXT NOT NULL,
  createtime INTEGER NOT NULL,
  seen_at INTEGER NOT NULL,
  end_reason TEXT
) STRICT;
CREATE INDEX session_of_user ON session (user_id, id);

CREATE TABLE one_time_code (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  mobile TEXT NOT NULL,
  event TEXT NOT NULL,
  salt BLOB NOT NULL,
  code_hash BLOB NOT NULL,
  address TEXT NOT NULL,
  tries INTEGER NOT NULL DEFAULT 0,
  used INTEGER NOT NULL DEFAULT 0,
  createtime INTEGER NOT NULL
) STRICT;
CREATE INDEX one_time_code_of_mobile ON one_time_code (mobile, event, id);
CREATE INDEX one_time_code_by_time ON one_time_code (createtime);
