-- The options that an item has had, each order of them once: a JSON list of their texts.
CREATE TABLE exam_option_list (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  item_id INTEGER NOT NULL,
  options TEXT NOT NULL,
  UNIQUE (item_id, options)
) STRICT;
INSERT INTO exam_option_list (item_id, options)
SELECT item.value ->> 'id', (SELECT json_group_array(value ->> 'text') FROM json_each(item.value, '$.options'))
FROM exam_paper, json_each(record, '$.sections') section, json_each(section.value, '$.sets') item_set,
  json_each(item_set.value, '$.items') item
WHERE json_array_length(item.value, '$.options') > 0;

-- In a running session, the list in which `answer` is a letter. An ended one has the letters of its `question_id`.
ALTER TABLE exam_answer ADD COLUMN option_list_id INTEGER REFERENCES exam_option_list (id);
-- When the answer was given, in milliseconds.
ALTER TABLE exam_answer ADD COLUMN answered_at INTEGER NOT NULL DEFAULT 0;
UPDATE exam_answer SET option_list_id = (SELECT id FROM exam_option_list l WHERE l.item_id = exam_answer.item_id)
WHERE session_id IN (SELECT id FROM exam_session WHERE ended_at IS NULL);
