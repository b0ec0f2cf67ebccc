-- The login of the phone that an answer came from: of one phone the last answer counts, whenever it says that it was given.
ALTER TABLE exam_answer ADD COLUMN answered_by INTEGER NOT NULL DEFAULT 0;
