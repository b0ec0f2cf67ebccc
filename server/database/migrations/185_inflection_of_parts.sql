-- How the word changes, by which a look-up tells 着て from 切って. Filled anew with the whole dictionary.
ALTER TABLE dictionary_part ADD COLUMN inflection TEXT NOT NULL DEFAULT '';
