-- Drills draw this question's set first, until it is answered rightly.
ALTER TABLE wrong_question ADD COLUMN reinforced INTEGER NOT NULL DEFAULT 0;
