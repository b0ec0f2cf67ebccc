-- What a book of the catalogue says of one of its words, beside the dictionary.
CREATE TABLE workbook_material (
  workbook_id INTEGER NOT NULL REFERENCES workbook (id) ON DELETE CASCADE,
  entry_id INTEGER NOT NULL,
  -- A JSON list.
  records TEXT NOT NULL,
  PRIMARY KEY (workbook_id, entry_id)
) STRICT, WITHOUT ROWID;
