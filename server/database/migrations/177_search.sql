-- What is searched of a note: every three signs in a row lead to it. Two more follow each text, so that its last ones begin such a row, too.
-- The tags stand between marks of their own, so that a word is not looked for wherever it is a tag.
ALTER TABLE note ADD COLUMN searched TEXT GENERATED ALWAYS AS
  (iif(is_public, replace(tags, '"', char(1)) || title || char(10, 10) || content || char(10, 10), '')) VIRTUAL;
CREATE VIRTUAL TABLE note_text USING fts5 (text, content = '', columnsize = 0, detail = none, tokenize = 'trigram');
-- The rows of three, each with the notes that have it.
CREATE VIRTUAL TABLE note_signs USING fts5vocab (note_text, instance);

CREATE TRIGGER note_searched AFTER INSERT ON note BEGIN
  INSERT INTO note_text (rowid, text) VALUES (NEW.id, NEW.searched);
END;
CREATE TRIGGER note_searched_anew AFTER UPDATE OF is_public, tags, title, content ON note BEGIN
  INSERT INTO note_text (note_text, rowid, text) VALUES ('delete', OLD.id, OLD.searched);
  INSERT INTO note_text (rowid, text) VALUES (NEW.id, NEW.searched);
END;
CREATE TRIGGER note_unsearched AFTER DELETE ON note BEGIN
  INSERT INTO note_text (note_text, rowid, text) VALUES ('delete', OLD.id, OLD.searched);
END;

-- The same for questions.
ALTER TABLE qa_question ADD COLUMN searched TEXT GENERATED ALWAYS AS
  (title || char(10, 10) || content || char(10, 10)) VIRTUAL;
CREATE VIRTUAL TABLE qa_question_text USING fts5 (text, content = '', columnsize = 0, detail = none, tokenize = 'trigram');
CREATE VIRTUAL TABLE qa_question_signs USING fts5vocab (qa_question_text, instance);

CREATE TRIGGER qa_question_searched AFTER INSERT ON qa_question BEGIN
  INSERT INTO qa_question_text (rowid, text) VALUES (NEW.id, NEW.searched);
END;
CREATE TRIGGER qa_question_unsearched AFTER DELETE ON qa_question BEGIN
  INSERT INTO qa_question_text (qa_question_text, rowid, text) VALUES ('delete', OLD.id, OLD.searched);
END;

-- What is deleted leaves the index at once. While it is filled, it may take more memory than the usual megabyte.
INSERT INTO note_text (note_text, rank) VALUES ('secure-delete', 1), ('hashsize', 67108864);
INSERT INTO note_text (rowid, text) SELECT id, searched FROM note WHERE is_public;
INSERT INTO note_text (note_text, rank) VALUES ('hashsize', 1048576);
INSERT INTO qa_question_text (qa_question_text, rank) VALUES ('secure-delete', 1);
INSERT INTO qa_question_text (rowid, text) SELECT id, searched FROM qa_question;

CREATE INDEX qa_question_of_tag ON qa_question (tag_id, createtime);
