-- By these the leftovers are found.
CREATE INDEX receipt_of_study ON receipt (createtime) WHERE kind IN ('review', 'speed', 'training');
CREATE INDEX exercise_session_ended ON exercise_session (started_at) WHERE status <> 'ongoing';
CREATE INDEX prepared_group_by_time ON prepared_group (expires_at);
CREATE INDEX task_preparation_by_day ON task_preparation (day);
