-- Every change of a learner's points. One cause is booked once.
CREATE TABLE points_log (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  biz_type TEXT NOT NULL,
  cause TEXT NOT NULL,
  change INTEGER NOT NULL,
  balance_after INTEGER NOT NULL CHECK (balance_after >= 0),
  -- All that was earned up to this row. Spending doesn't lower it and refunds don't raise it.
  earned_after INTEGER NOT NULL,
  remark TEXT NOT NULL,
  -- Business day, such as 2026-12-26.
  day TEXT NOT NULL,
  createtime INTEGER NOT NULL,
  UNIQUE (user_id, biz_type, cause)
) STRICT;
CREATE INDEX points_log_of_user ON points_log (user_id, id, change);
CREATE INDEX points_log_by_day ON points_log (user_id, day, biz_type, change);
