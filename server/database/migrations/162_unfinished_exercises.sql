-- Exercises that nobody has finished go in time, too.
DROP INDEX exercise_session_ended;
CREATE INDEX exercise_session_by_time ON exercise_session (started_at);
