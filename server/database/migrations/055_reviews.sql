-- Until its first review, all that is known of a word is `learned_day` and `flawless`; these columns are filled from then on.
ALTER TABLE word_review ADD COLUMN review_count INTEGER NOT NULL DEFAULT 0;
ALTER TABLE word_review ADD COLUMN reviewed_day TEXT NOT NULL DEFAULT '';
ALTER TABLE word_review ADD COLUMN stability REAL NOT NULL DEFAULT 0;
ALTER TABLE word_review ADD COLUMN difficulty REAL NOT NULL DEFAULT 0;
-- It was unknown on `reviewed_day`, and is still to be asked once more on that day.
ALTER TABLE word_review ADD COLUMN second_pass INTEGER NOT NULL DEFAULT 0;
