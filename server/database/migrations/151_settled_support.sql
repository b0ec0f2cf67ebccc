-- One of the usual questions: its answer came at once, and nobody needs to write another.
ALTER TABLE support_message ADD COLUMN settled INTEGER NOT NULL DEFAULT 0;
UPDATE support_message SET settled = 1 WHERE auto_reply NOT LIKE '留言已收到%';
