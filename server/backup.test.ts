/*
 * Runs the backup command against a working test server and starts a second server from the
 * result. Notes are written before, during and after the copy, and an uploaded picture must
 * survive it as well. Leftover draft folders and a second run into the same folder are tried on
 * the way.
 */
import { cpSync, mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { backupCommands } from './backup';
import { testServer } from './testing';
import { testPicture } from './uploads/testPicture';

it('saves a working server into a new folder, from which another one starts', async () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  const backups = mkdtempSync(join(tmpdir(), 'varnelo-backups-'));
  onTestFinished(() => {
    log.mockRestore();
    rmSync(backups, { recursive: true });
  });
  const { house, learner } = await testServer({ data: () => {} });
  const lin = learner();
  const picture = await house.uploads.keep(lin.id, testPicture);
  const note = { title: '助词', is_public: 0, media_urls: [picture.path] };
  const write = (content: string) => lin.post('/note/create', { ...note, content });
  await write('は和が');

  // Both names look like drafts of a backup. The first gets a modification time of 1970 and counts
  // as broken off; the second is fresh and must be left alone.
  const [killed, underWay] = ['sunday.unfinished-a1B2c3', 'monday.unfinished-d4E5f6'];
  for (const name of [killed, underWay]) mkdirSync(join(backups, name));
  utimesSync(join(backups, killed), 0, 0);
  const folder = join(backups, 'monday');
  // Not awaited yet, so that the twenty notes below are written while the copy is under way.
  const saved = backupCommands['backup']!.run(house, folder);
  for (let count = 1; count <= 20; count += 1) await write(`第${count}条`);
  await saved;
  await write('备份以后');
  await expect(backupCommands['backup']!.run(house, folder)).rejects.toThrow('there already');
  // The old draft is gone, the fresh one stays, and the backup's own draft has become monday.
  expect(readdirSync(backups).sort()).toEqual(['monday', underWay]);

  // It is copied over the folder of a server that was killed, with the log that this one has left.
  const overKilled = (dataFolder: string): void =>
    [house.settings.dataFolder, folder].forEach((from) => cpSync(from, dataFolder, { recursive: true }));
  // The order of the two copies matters: the backup goes last, so its empty log replaces the one
  // the first server left.
  const restored = await testServer({ data: overKilled });
  expect(restored.house.db.pragma('integrity_check', { simple: true })).toBe('ok');
  const { data } = await restored
    .caller(lin.token)
    .get<{ list: { content: string }[] }>('/note/list', { page_size: 50 });
  // Had the old log been laid over the copy, this later note would show up. How many of the twenty
  // got in is left open.
  expect(data.list.map(({ content }) => content)).not.toContain('备份以后');
  // The first note stands last, and 50 a page is enough for the 21 that can be there.
  expect(data.list.at(-1)).toMatchObject({ content: 'は和が', media_urls: [picture.path] });
  expect((await restored.app.inject(picture.path)).rawPayload).toEqual(testPicture);
});
