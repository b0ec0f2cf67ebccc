/*
 * Finds executables on the PATH and words the shell command that installs Debian packages.
 */
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

export const isProgram = (path: string): boolean => {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
};

/**
 * The order of the folders counts before that of the names.
 */
export const findOnPath = (...names: string[]): string | undefined =>
  (process.env['PATH'] ?? '')
    .split(delimiter)
    .flatMap((folder) => names.map((name) => join(folder, name)))
    .find(isProgram);

export const debianInstaller = (packages: string): string =>
  `apt-get update -qq && apt-get install -y -qq --no-install-recommends ${packages}`;
