-- The hash of the mark that the browser of a login has; empty for one without.
ALTER TABLE session ADD COLUMN browser TEXT NOT NULL DEFAULT '';
