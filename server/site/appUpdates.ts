/*
 * Puts app packages on offer: copies one into the upload folder under the hash of its content,
 * records it in app_update, and looks up the newest above a given version code. The checks come
 * before anything is written, and the file before its row, so no phone is told of a package still
 * being copied.
 */
import { createHash } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { extname, join } from 'node:path';
import { seconds, type Clock } from '../clock';
import type { Db } from '../database/database';

interface AppUpdate {
  version_code: number;
  version_name: string;
  release_notes: string;
  /** 1 when learners cannot put it off. */
  force_update: number;
  path: string;
  bytes: number;
  sha1: string;
}

/** Packages for apps that were installed on phones. A browser gets the newest version by itself. */
export class AppUpdates {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    /** Its files are served to everybody. */
    private readonly uploadFolder: string,
  ) {}

  offer(
    packageFile: string,
    update: Pick<AppUpdate, 'version_code' | 'version_name' | 'release_notes' | 'force_update'>,
  ): void {
    const extension = extname(packageFile).toLowerCase();
    if (extension !== '.wgt' && extension !== '.wgtu') throw new Error('A package ends in .wgt or .wgtu.');
    // The command hands over Number(code): a missing code arrives as NaN and an empty one as 0,
    // and both are refused here.
    if (!Number.isSafeInteger(update.version_code) || update.version_code <= 0) {
      throw new Error('The version code is a whole number above 0.');
    }
    if (!update.version_name) throw new Error('The version has no name.');
    const content = readFileSync(packageFile);
    const sha1 = createHash('sha1').update(content).digest('hex');
    const name = `${sha1}${extension}`;
    const folder = join(this.uploadFolder, 'packages');
    mkdirSync(folder, { recursive: true });
    writeFileSync(join(folder, name), content);
    this.db
      .prepare(
        `INSERT OR REPLACE INTO app_update
           (version_code, version_name, release_notes, force_update, path, bytes, sha1, createtime)
         VALUES (@version_code, @version_name, @release_notes, @force_update, @path, @bytes, @sha1, @createtime)`,
      )
      .run({
        ...update,
        path: `/uploads/packages/${name}`,
        bytes: content.length,
        sha1,
        createtime: seconds(this.clock),
      });
  }

  /** Phones that have already replaced themselves keep what they have. */
  withdraw(): void {
    // Takes back every version, not just the newest. Only the rows go; the package files stay in
    // the folder.
    this.db.prepare('DELETE FROM app_update').run();
  }

  /**
   * With 3, 5 and 7 on offer, a phone at 5 gets 7, and one at 7 gets undefined.
   */
  newerThan(versionCode: number): AppUpdate | undefined {
    return this.db
      .prepare<unknown[], AppUpdate>(
        'SELECT * FROM app_update WHERE version_code > ? ORDER BY version_code DESC LIMIT 1',
      )
      .get(versionCode);
  }
}
