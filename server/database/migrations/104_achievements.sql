-- Achievements count what a learner has published.
CREATE INDEX IF NOT EXISTS word_comment_of_user ON word_comment (user_id);
CREATE INDEX IF NOT EXISTS article_comment_of_user ON article_comment (user_id);
CREATE INDEX IF NOT EXISTS pronunciation_of_user ON pronunciation (user_id);
