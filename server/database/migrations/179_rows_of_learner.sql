-- By these the rows of a learner are found whose account is deleted. Without them, every like and comment would be read.
CREATE INDEX article_favorite_of_user ON article_favorite (user_id);
CREATE INDEX article_like_of_user ON article_like (user_id);
CREATE INDEX pronunciation_like_of_user ON pronunciation_like (user_id);
CREATE INDEX word_comment_like_of_user ON word_comment_like (user_id);
CREATE INDEX word_comment_to_user ON word_comment (reply_to_user_id) WHERE reply_to_user_id IS NOT NULL;
