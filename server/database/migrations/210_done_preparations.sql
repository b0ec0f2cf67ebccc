-- A preparation is done within its request, so there is nothing to note of how far it has got.
ALTER TABLE task_preparation DROP COLUMN attempted_at;
ALTER TABLE task_preparation DROP COLUMN state;
ALTER TABLE task_preparation DROP COLUMN retryable;
