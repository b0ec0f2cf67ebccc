-- Tasks are looked for by their day: those of a learner, and those of a book out of which a word is taken. One index serves both.
DROP INDEX learning_task_of_book;
DROP INDEX learning_task_of_day;
CREATE INDEX learning_task_of_day ON learning_task (workbook_id, day, user_id);
