-- Who takes a word out of a book ends the tasks and exercises of all its learners that hold it: they are found by the book.
DROP INDEX learning_task_of_day;
CREATE INDEX learning_task_of_day ON learning_task (workbook_id, day, user_id);
CREATE INDEX exercise_session_under_way ON exercise_session (workbook_id) WHERE status = 'ongoing';
