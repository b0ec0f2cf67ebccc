-- The operator has taken it down: it stays unseen although its file is still there.
ALTER TABLE article ADD COLUMN taken_down INTEGER NOT NULL DEFAULT 0;
