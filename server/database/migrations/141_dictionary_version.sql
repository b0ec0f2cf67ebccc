-- Size and date of the file when it was last read, so that it need not be read again.
ALTER TABLE dictionary_file ADD COLUMN version TEXT NOT NULL DEFAULT '';
