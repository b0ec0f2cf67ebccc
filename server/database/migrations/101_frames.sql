-- Frames are known by their ids in content/frames.json.
CREATE TABLE owned_frame (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  frame_id INTEGER NOT NULL,
  PRIMARY KEY (user_id, frame_id)
) STRICT, WITHOUT ROWID;

-- The frame that is worn, 0 for none. Its picture stands beside the avatar, so that every list of authors has it without a join.
ALTER TABLE user ADD COLUMN avatar_frame_id INTEGER NOT NULL DEFAULT 0;
ALTER TABLE user ADD COLUMN avatar_frame_url TEXT NOT NULL DEFAULT '';
