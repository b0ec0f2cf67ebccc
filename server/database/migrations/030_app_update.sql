-- Packages that installed apps may replace themselves with. The newest one counts.
CREATE TABLE app_update (
  version_code INTEGER PRIMARY KEY,
  version_name TEXT NOT NULL,
  release_notes TEXT NOT NULL,
  force_update INTEGER NOT NULL DEFAULT 0,
  path TEXT NOT NULL,
  bytes INTEGER NOT NULL,
  sha1 TEXT NOT NULL,
  createtime INTEGER NOT NULL
) STRICT;
