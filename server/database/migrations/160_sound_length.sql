-- Of a sound, once it has been measured; 0 when it holds none.
ALTER TABLE attachment ADD COLUMN seconds REAL;
