-- By this the duels are found that nobody will read any more.
CREATE INDEX pk_player_by_time ON pk_player (called_ms);
