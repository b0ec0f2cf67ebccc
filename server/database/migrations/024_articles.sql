-- Filled from the files of the articles, which are known by their names. An article whose file is gone keeps its comments, unseen.
CREATE TABLE article (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL UNIQUE,
  is_shown INTEGER NOT NULL,
  title TEXT NOT NULL,
  intro TEXT NOT NULL,
  author TEXT NOT NULL,
  level TEXT NOT NULL,
  category TEXT NOT NULL,
  cover TEXT NOT NULL,
  content TEXT NOT NULL,
  publish_time INTEGER NOT NULL,
  view_count INTEGER NOT NULL DEFAULT 0
) STRICT;

CREATE TABLE article_comment (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  article_id INTEGER NOT NULL REFERENCES article (id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  content TEXT NOT NULL,
  createtime INTEGER NOT NULL
) STRICT;
CREATE INDEX article_comment_of_article ON article_comment (article_id, id);

CREATE TABLE article_like (
  target_id INTEGER NOT NULL REFERENCES article (id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  PRIMARY KEY (target_id, user_id)
) STRICT, WITHOUT ROWID;

CREATE TABLE article_favorite (
  target_id INTEGER NOT NULL REFERENCES article (id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  PRIMARY KEY (target_id, user_id)
) STRICT, WITHOUT ROWID;
