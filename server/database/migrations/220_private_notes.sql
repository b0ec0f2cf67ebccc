-- The index counts its notes, and calls the database damaged when more leave than have come. So those that are private belong to it, too, without a text.
INSERT INTO note_text (rowid, text) SELECT id, searched FROM note WHERE NOT is_public;
