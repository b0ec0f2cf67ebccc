-- What the operator has hidden from others, by the kinds of server/reports/posts.ts. It stays where it is, and can be given back.
CREATE TABLE taken_down (
  kind TEXT NOT NULL,
  target_id INTEGER NOT NULL,
  createtime INTEGER NOT NULL,
  PRIMARY KEY (kind, target_id)
) STRICT, WITHOUT ROWID;
INSERT INTO taken_down SELECT 'article', id, unixepoch() FROM article WHERE taken_down;
ALTER TABLE article DROP COLUMN taken_down;

-- Shown by nothing but what is taken down: its address answers nobody meanwhile.
ALTER TABLE attachment ADD COLUMN withheld INTEGER NOT NULL DEFAULT 0;

-- What others see of each table.
CREATE VIEW shown_article AS SELECT * FROM article
  WHERE is_shown AND NOT EXISTS (SELECT 1 FROM taken_down WHERE kind = 'article' AND target_id = article.id);
CREATE VIEW shown_article_comment AS SELECT * FROM article_comment
  WHERE NOT EXISTS (SELECT 1 FROM taken_down WHERE kind = 'article_comment' AND target_id = article_comment.id);
-- Replies go with their comment.
CREATE VIEW shown_word_comment AS SELECT * FROM word_comment
  WHERE NOT EXISTS (SELECT 1 FROM taken_down WHERE kind = 'dict_comment' AND target_id IN (word_comment.id, word_comment.parent_id));
DROP VIEW community_note;
CREATE VIEW community_note AS SELECT * FROM note
  WHERE is_public = 1 AND NOT EXISTS (SELECT 1 FROM taken_down WHERE kind = 'community_note' AND target_id = note.id);
CREATE VIEW shown_note_comment AS SELECT * FROM note_comment
  WHERE NOT EXISTS (SELECT 1 FROM taken_down WHERE kind = 'note_comment' AND target_id = note_comment.id);
CREATE VIEW shown_qa_question AS SELECT * FROM qa_question
  WHERE NOT EXISTS (SELECT 1 FROM taken_down WHERE kind = 'qa_question' AND target_id = qa_question.id);
CREATE VIEW shown_qa_answer AS SELECT * FROM qa_answer
  WHERE NOT EXISTS (SELECT 1 FROM taken_down WHERE kind = 'qa_answer' AND target_id = qa_answer.id);
CREATE VIEW shown_shop_review AS SELECT * FROM shop_review
  WHERE NOT EXISTS (SELECT 1 FROM taken_down WHERE kind = 'shop_review' AND target_id = shop_review.id);

-- A recording stays with its speaker, who is told there what has become of it.
CREATE VIEW audited_pronunciation AS SELECT id, entry_id, user_id, attachment_id, audio_path, createtime,
  IIF(EXISTS (SELECT 1 FROM taken_down WHERE kind = 'pronunciation_ugc' AND target_id = pronunciation.id),
    'rejected', audit_status) AS audit_status FROM pronunciation;
-- A team goes on under another name.
CREATE VIEW shown_team AS SELECT id, icon, mode, daily_target, max_members, member_count, is_public, invite_code,
  IIF(EXISTS (SELECT 1 FROM taken_down WHERE kind = 'team_name' AND target_id = team.id), '小队' || id, name) AS name FROM team;
