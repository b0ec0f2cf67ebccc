CREATE INDEX notification_newest ON notification (user_id, id, category, is_read);

-- A learner has this row from the first look at any of these settings on.
CREATE TABLE message_setting (
  user_id INTEGER PRIMARY KEY REFERENCES user (id) ON DELETE CASCADE,
  is_enabled INTEGER NOT NULL DEFAULT 0,
  -- Times are those of UTC+8, days count from 1 for Monday.
  remind_time TEXT NOT NULL DEFAULT '20:00',
  remind_days TEXT NOT NULL DEFAULT '1,2,3,4,5,6,7',
  rest_remind INTEGER NOT NULL DEFAULT 0,
  review_remind INTEGER NOT NULL DEFAULT 1,
  -- The last business day whose reminder was sent, or was not needed.
  reminded_day TEXT NOT NULL DEFAULT '',
  allow_notification INTEGER NOT NULL DEFAULT 1,
  official_reply INTEGER NOT NULL DEFAULT 1,
  official_notice INTEGER NOT NULL DEFAULT 1,
  dnd_enabled INTEGER NOT NULL DEFAULT 0,
  dnd_start TEXT NOT NULL DEFAULT '22:30',
  dnd_end TEXT NOT NULL DEFAULT '08:00',
  pk_notify INTEGER NOT NULL DEFAULT 1,
  team_notify INTEGER NOT NULL DEFAULT 1
) STRICT;
CREATE INDEX message_setting_reminded ON message_setting (reminded_day, remind_time) WHERE is_enabled = 1;

ALTER TABLE feedback ADD COLUMN answered INTEGER NOT NULL DEFAULT 0;
CREATE INDEX feedback_of_user ON feedback (user_id, type);
