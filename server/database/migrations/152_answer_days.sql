-- An answer counts on the business day on which its question was first answered. `counted_right` is what `exam_day` has of it: NULL while
-- nobody may know. Answers from before these columns are counted when their session ends.
ALTER TABLE exam_answer ADD COLUMN counted_day TEXT;
ALTER TABLE exam_answer ADD COLUMN counted_right INTEGER;
-- Those of `answered` that are neither right nor wrong yet, since their paper is not handed in.
ALTER TABLE exam_day ADD COLUMN waiting INTEGER NOT NULL DEFAULT 0;
