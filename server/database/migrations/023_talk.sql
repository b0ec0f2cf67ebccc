-- What learners tell the makers, for people to read. `details` is JSON, of what the form asks beside the text.
CREATE TABLE feedback (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  type TEXT NOT NULL,
  content TEXT NOT NULL,
  details TEXT NOT NULL,
  createtime INTEGER NOT NULL
) STRICT;

-- One report a person and target: reporting again changes the reason.
CREATE TABLE report (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  target_type TEXT NOT NULL,
  target_id INTEGER NOT NULL,
  reason TEXT NOT NULL,
  createtime INTEGER NOT NULL,
  UNIQUE (user_id, target_type, target_id)
) STRICT;

-- Comments on dictionary entries, and with a parent the replies to them.
CREATE TABLE word_comment (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  entry_id INTEGER NOT NULL,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  parent_id INTEGER REFERENCES word_comment (id) ON DELETE CASCADE,
  reply_to_user_id INTEGER REFERENCES user (id) ON DELETE SET NULL,
  content TEXT NOT NULL,
  -- JSON list of addresses below the origin.
  images TEXT NOT NULL,
  official INTEGER NOT NULL DEFAULT 0,
  createtime INTEGER NOT NULL
) STRICT;
CREATE INDEX word_comment_of_entry ON word_comment (entry_id, createtime) WHERE parent_id IS NULL;
CREATE INDEX word_comment_replies ON word_comment (parent_id, createtime);

-- What learners recorded of an entry. A sample recording has no attachment.
CREATE TABLE pronunciation (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  entry_id INTEGER NOT NULL,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  attachment_id INTEGER UNIQUE REFERENCES attachment (id) ON DELETE CASCADE,
  audio_path TEXT NOT NULL,
  audit_status TEXT NOT NULL,
  createtime INTEGER NOT NULL
) STRICT;
CREATE INDEX pronunciation_of_entry ON pronunciation (entry_id, createtime);

CREATE TABLE word_comment_like (
  target_id INTEGER NOT NULL REFERENCES word_comment (id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  PRIMARY KEY (target_id, user_id)
) STRICT, WITHOUT ROWID;

CREATE TABLE pronunciation_like (
  target_id INTEGER NOT NULL REFERENCES pronunciation (id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  PRIMARY KEY (target_id, user_id)
) STRICT, WITHOUT ROWID;
