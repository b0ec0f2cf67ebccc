-- Kept by the triggers below, so that the most popular comments on a word are found without counting the likes of all.
ALTER TABLE word_comment ADD COLUMN like_count INTEGER NOT NULL DEFAULT 0;
UPDATE word_comment SET like_count = (SELECT COUNT(*) FROM word_comment_like WHERE target_id = word_comment.id)
WHERE id IN (SELECT target_id FROM word_comment_like);
CREATE INDEX word_comment_liked ON word_comment (entry_id, like_count, createtime) WHERE parent_id IS NULL;

CREATE TRIGGER word_comment_like_added AFTER INSERT ON word_comment_like BEGIN
  UPDATE word_comment SET like_count = like_count + 1 WHERE id = NEW.target_id;
END;
CREATE TRIGGER word_comment_like_removed AFTER DELETE ON word_comment_like BEGIN
  UPDATE word_comment SET like_count = like_count - 1 WHERE id = OLD.target_id;
END;
