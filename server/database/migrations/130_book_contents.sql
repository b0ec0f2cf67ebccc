-- The words of each book that the dictionary has, in the book's order, and the chapter of each: two JSON lists of one length.
-- Nearly every request of a learner needs them, and thousands of rows take milliseconds to read.
CREATE TABLE workbook_contents (
  workbook_id INTEGER PRIMARY KEY REFERENCES workbook (id) ON DELETE CASCADE,
  entry_ids TEXT NOT NULL,
  chapter_nos TEXT NOT NULL
) STRICT;

INSERT INTO workbook_contents
SELECT workbook_id, json_group_array(entry_id ORDER BY position), json_group_array(chapter_no ORDER BY position)
FROM workbook_word w WHERE EXISTS (SELECT 1 FROM dictionary_part p WHERE p.entry_id = w.entry_id)
GROUP BY workbook_id;
