-- A team that closes is removed, with all that hangs on it.
CREATE TABLE team (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  icon TEXT NOT NULL,
  mode TEXT NOT NULL,
  daily_target INTEGER NOT NULL,
  max_members INTEGER NOT NULL,
  -- Kept by the triggers below.
  member_count INTEGER NOT NULL DEFAULT 0,
  is_public INTEGER NOT NULL,
  invite_code TEXT NOT NULL UNIQUE,
  -- NULL for the sample teams, which never end.
  endtime INTEGER
) STRICT;
CREATE INDEX team_ending ON team (endtime);
CREATE INDEX team_listed ON team (member_count) WHERE is_public = 1;

-- The member with the lowest id owns the team.
CREATE TABLE team_member (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  team_id INTEGER NOT NULL REFERENCES team (id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL UNIQUE REFERENCES user (id) ON DELETE CASCADE,
  joined_day TEXT NOT NULL
) STRICT;
CREATE INDEX team_member_of_team ON team_member (team_id);

CREATE TRIGGER team_member_added AFTER INSERT ON team_member BEGIN
  UPDATE team SET member_count = member_count + 1 WHERE id = NEW.team_id;
END;
CREATE TRIGGER team_member_removed AFTER DELETE ON team_member BEGIN
  UPDATE team SET member_count = member_count - 1 WHERE id = OLD.team_id;
  DELETE FROM team WHERE id = OLD.team_id AND member_count = 0;
END;

CREATE TABLE team_day (
  member_id INTEGER NOT NULL REFERENCES team_member (id) ON DELETE CASCADE,
  day TEXT NOT NULL,
  -- What the phone has reported, and how much of it counts.
  reported INTEGER NOT NULL DEFAULT 0,
  done_words INTEGER NOT NULL DEFAULT 0,
  PRIMARY KEY (member_id, day)
) STRICT, WITHOUT ROWID;

-- The words of a learner's team rounds on the last day on which there were any.
CREATE TABLE team_word (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  day TEXT NOT NULL,
  entry_id INTEGER NOT NULL,
  PRIMARY KEY (user_id, day, entry_id)
) STRICT, WITHOUT ROWID;

CREATE TABLE team_event (
  id INTEGER PRIMARY KEY,
  team_id INTEGER NOT NULL REFERENCES team (id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  kind TEXT NOT NULL,
  createtime INTEGER NOT NULL
) STRICT;
CREATE INDEX team_event_of_team ON team_event (team_id, createtime);
CREATE INDEX team_event_of_user ON team_event (user_id);
