CREATE TABLE note (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  is_public INTEGER NOT NULL,
  -- Likes, favourites and comments together; kept by the triggers below.
  echo INTEGER NOT NULL DEFAULT 0,
  createtime INTEGER NOT NULL,
  -- JSON lists: words, and addresses below the origin.
  tags TEXT NOT NULL,
  images TEXT NOT NULL,
  title TEXT NOT NULL,
  content TEXT NOT NULL
) STRICT;
CREATE INDEX note_of_user ON note (user_id, createtime);
CREATE INDEX note_latest ON note (createtime) WHERE is_public = 1;
CREATE INDEX note_recommended ON note (echo, createtime) WHERE is_public = 1;

-- What the community sees is the note itself, so it cannot fall behind an edit.
CREATE VIEW community_note AS SELECT * FROM note WHERE is_public = 1;

CREATE TABLE note_comment (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  note_id INTEGER NOT NULL REFERENCES note (id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  content TEXT NOT NULL,
  createtime INTEGER NOT NULL
) STRICT;
CREATE INDEX note_comment_of_note ON note_comment (note_id);
CREATE INDEX note_comment_of_user ON note_comment (user_id);

CREATE TABLE note_like (
  target_id INTEGER NOT NULL REFERENCES note (id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  PRIMARY KEY (target_id, user_id)
) STRICT, WITHOUT ROWID;
CREATE INDEX note_like_of_user ON note_like (user_id);

CREATE TABLE note_favorite (
  target_id INTEGER NOT NULL REFERENCES note (id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  PRIMARY KEY (target_id, user_id)
) STRICT, WITHOUT ROWID;
CREATE INDEX note_favorite_of_user ON note_favorite (user_id);

CREATE TRIGGER note_like_added AFTER INSERT ON note_like BEGIN
  UPDATE note SET echo = echo + 1 WHERE id = NEW.target_id;
END;
CREATE TRIGGER note_like_removed AFTER DELETE ON note_like BEGIN
  UPDATE note SET echo = echo - 1 WHERE id = OLD.target_id;
END;
CREATE TRIGGER note_favorite_added AFTER INSERT ON note_favorite BEGIN
  UPDATE note SET echo = echo + 1 WHERE id = NEW.target_id;
END;
CREATE TRIGGER note_favorite_removed AFTER DELETE ON note_favorite BEGIN
  UPDATE note SET echo = echo - 1 WHERE id = OLD.target_id;
END;
CREATE TRIGGER note_comment_added AFTER INSERT ON note_comment BEGIN
  UPDATE note SET echo = echo + 1 WHERE id = NEW.note_id;
END;
CREATE TRIGGER note_comment_removed AFTER DELETE ON note_comment BEGIN
  UPDATE note SET echo = echo - 1 WHERE id = OLD.note_id;
END;
