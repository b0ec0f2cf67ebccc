-- What a session takes since it has ended, in bytes. Those from before this column take 0, and are kept for good.
ALTER TABLE exam_session ADD COLUMN bytes INTEGER NOT NULL DEFAULT 0;
CREATE INDEX exam_session_bytes ON exam_session (user_id, id, bytes);
