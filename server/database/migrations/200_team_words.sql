-- A word counts for the team as it is saved: the phone's report adds nothing to it.
ALTER TABLE team_day DROP COLUMN reported;

-- The next team begins at nothing.
CREATE TRIGGER team_words_left AFTER DELETE ON team_member BEGIN
  DELETE FROM team_word WHERE user_id = OLD.user_id;
END;
