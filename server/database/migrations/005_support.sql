-- The message centre. Other tables hold the things themselves; a row here says that one of them is new to the learner.
CREATE TABLE notification (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  category TEXT NOT NULL,
  biz_type TEXT NOT NULL,
  title TEXT NOT NULL DEFAULT '',
  content TEXT NOT NULL,
  is_read INTEGER NOT NULL DEFAULT 0,
  createtime INTEGER NOT NULL
) STRICT;
CREATE INDEX notification_of_user ON notification (user_id, biz_type, id);

CREATE TABLE support_message (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  request_id TEXT NOT NULL,
  content TEXT NOT NULL,
  -- JSON list of paths.
  images TEXT NOT NULL DEFAULT '[]',
  auto_reply TEXT NOT NULL,
  createtime INTEGER NOT NULL
) STRICT;
CREATE INDEX support_message_of_user ON support_message (user_id, id);

CREATE TABLE support_reply (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  message_id INTEGER NOT NULL REFERENCES support_message (id) ON DELETE CASCADE,
  notification_id INTEGER NOT NULL,
  content TEXT NOT NULL,
  createtime INTEGER NOT NULL
) STRICT;
CREATE INDEX support_reply_of_message ON support_reply (message_id, id);
