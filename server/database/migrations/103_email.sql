-- In lower case.
ALTER TABLE user ADD COLUMN email TEXT;
CREATE UNIQUE INDEX user_of_email ON user (email);
