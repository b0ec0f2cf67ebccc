import { mkdirSync, readdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { CompiledPaper } from '../../contract/exam/paper';
import { withOptionsReversed } from '../../scripts/content/papers/testPaper';
import { projectFolder } from '../../server/settings';
import type { Walk } from './browser';

/** Files by their path in the project. */
type Files = Readonly<Record<string, string | Uint8Array>>;

const read = (path: string): string => readFileSync(join(projectFolder, path), 'utf8');

/** The code of another version has other names. */
const CODE = 'dist/app/assets';

/** A folder like that of the project, whose files are links but for those that are given. */
function layOut(target: string, files: Files, folder = ''): void {
  mkdirSync(join(target, folder));
  for (const name of folder === CODE ? [] : readdirSync(join(projectFolder, folder))) {
    const path = join(folder, name);
    if (path in files) continue;
    if (Object.keys(files).some((file) => file.startsWith(`${path}/`))) layOut(target, files, path);
    else symlinkSync(join(projectFolder, path), join(target, path));
  }
}

/**
 * The folder of a next version, whose server can be started in place of the present one: its page is marked, the code of the present version is gone,
 * and the options of a paper stand the other way round.
 */
export async function buildNextVersion(walk: Walk, paper: string): Promise<string> {
  const parent = await mkdtemp(join(tmpdir(), 'varnelo-next-'));
  walk.afterwards(() => rm(parent, { recursive: true }));
  const folder = join(parent, 'varnelo');

  const page = read('dist/app/index.html');
  const [, code] = /worker\.js\?(\w+)/.exec(page)!;
  const paperFile = `content/compiled/papers/${paper}/paper.json`;
  const files: Files = {
    // What is linked would look for its content beside the original.
    'dist/server.js': read('dist/server.js'),
    'dist/app/index.html': page.replace('<html', '<html data-version="next"').replace(code!, `next${code}`),
    [`${CODE}/next${code}.parcel`]: readFileSync(join(projectFolder, CODE, `${code}.parcel`)),
    [paperFile]: JSON.stringify(withOptionsReversed(JSON.parse(read(paperFile)) as CompiledPaper)),
  };
  layOut(folder, files);
  for (const [path, content] of Object.entries(files)) writeFileSync(join(folder, path), content);
  return folder;
}
