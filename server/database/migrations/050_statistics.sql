-- What each learner has on each board. A period is named 'all', by its month (2026-12), or by the Monday of its week (2026-12-21).
CREATE TABLE board_total (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  metric TEXT NOT NULL,
  period TEXT NOT NULL,
  value INTEGER NOT NULL,
  PRIMARY KEY (user_id, metric, period)
) STRICT, WITHOUT ROWID;
CREATE INDEX board_total_by_place ON board_total (metric, period, value DESC, user_id);

CREATE TRIGGER study_event_counted AFTER INSERT ON study_event WHEN NEW.kind IN ('words', 'points') BEGIN
  INSERT INTO board_total (user_id, metric, period, value)
  VALUES
    (NEW.user_id, NEW.kind, 'all', NEW.amount),
    (NEW.user_id, NEW.kind, substr(NEW.day, 1, 7), NEW.amount),
    (NEW.user_id, NEW.kind, date(NEW.day, '-6 days', 'weekday 1'), NEW.amount)
  ON CONFLICT DO UPDATE SET value = value + excluded.value;
END;

INSERT INTO board_total (user_id, metric, period, value)
SELECT user_id, kind, CASE column1 WHEN 'all' THEN 'all' WHEN 'month' THEN substr(day, 1, 7) ELSE date(day, '-6 days', 'weekday 1') END, SUM(amount)
FROM study_event, (VALUES ('all'), ('month'), ('week'))
WHERE kind IN ('words', 'points')
GROUP BY 1, 2, 3;

-- Only the boards read across learners.
DROP INDEX study_event_by_kind;
CREATE INDEX study_event_of_target ON study_event (user_id, kind, target_id, workbook_id);
CREATE INDEX user_locked ON user (id) WHERE locked = 1;

CREATE TABLE dismissed_tip (
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  tip TEXT NOT NULL,
  PRIMARY KEY (user_id, tip)
) STRICT, WITHOUT ROWID;
