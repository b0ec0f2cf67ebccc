/*
 * Sends requests that put an upload into a record, then discards the upload and checks that its
 * owner still has it. The rows that changed tell which tables show the file's path, and a table
 * whose file was lost is reported with its endpoint.
 */
import { readFileSync } from 'node:fs';
import { expect, it, vi } from 'vitest';
import { install } from './attempts';
import { giveBelongings } from './belongings';
import { ownRequests } from './ownRequests';
import { ask } from './routeTable';

vi.mock('../http/publishing', () => ({ limitPublishing: () => {} }));

it('keeps the file of every upload that a learner has put somewhere', async () => {
  const server = await install();
  const { house, learner, takeChanges, spelledOut, ground } = server;
  const owner = learner();
  const own = await giveBelongings(house, owner, '甲');
  const copyOf = (path: string) => house.uploads.keep(owner.id, readFileSync(house.uploads.placeOf({ path })));
  const tables = new Set<string>();
  const lost: string[] = [];
  // `at` pairs this list with one built again from other files, so `ownRequests` has to give the
  // same order both times.
  for (const [at, { fields }] of spelledOut(ownRequests(own, ground)).entries()) {
    // Fresh copies for each request, so that no earlier row refers to them and keeps them alive.
    const [picture, take] = [await copyOf(own.picturePath), await copyOf(own.takePath)];
    const files = { pictureId: picture.id, picturePath: picture.path, takeId: take.id, takePath: take.path };
    const request = spelledOut(ownRequests({ ...own, ...files }, ground))[at]!;
    // Only the files differ between the two builds, so a request that stays the same names none.
    const namesUpload = JSON.stringify(request.fields) !== JSON.stringify(fields);
    if (!namesUpload) continue;

    takeChanges();
    await ask(server, request.endpoint, request.fields, owner.token);
    const changes = takeChanges();
    for (const file of [picture, take]) {
      const shownBy = changes.filter(({ table, after }) => table !== 'attachment' && after?.includes(file.path));
      // Comes after the changes were taken: the path already stands in a row when the file is
      // discarded.
      await house.uploads.discard(owner.id, file.id);
      for (const { table } of shownBy) {
        tables.add(table);
        if (!house.uploads.own(owner.id, file.id)) lost.push(`${request.endpoint.path}: ${table}`);
      }
    }
  }
  expect(lost, 'Give these tables a row in server/uploads/uses.ts').toEqual([]);
  // Without this, the test would also pass if no request had shown a file.
  expect(tables.size).toBeGreaterThan(6);
});
