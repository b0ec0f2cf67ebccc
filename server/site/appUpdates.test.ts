/*
 * Tests the offering of app packages on a test server: what the update check answers before,
 * during and after an offer, and which offers are turned down.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { testServer } from '../testing';

it('offers the newest package to older apps, as the file that was handed in', async () => {
  const { app, guest, house } = await testServer();
  const check = async (version_code: number) => (await guest.get('/app_update/check', { version_code })).data;
  expect(await check(1)).toEqual({ update_available: 0 });

  const file = join(house.settings.dataFolder, 'next.wgt');
  // Both offers write to the same path, so the second overwrites the file of the first before it
  // is handed in.
  const offer = (content: string, version_code: number) => {
    writeFileSync(file, content);
    house.appUpdates.offer(file, { version_code, version_name: '1.1', release_notes: '更快', force_update: 0 });
  };
  offer('PK two', 2);
  offer('PK three', 3);
  // The expected size is that of "PK three", 8 bytes, which shows that version 3 is offered and
  // not version 2.
  const offered = (await check(1)) as { package_url: string };
  expect(offered).toMatchObject({
    update_available: 1,
    version_code: 3,
    version_name: '1.1',
    release_notes: '更快',
    package_size: 8,
    package_sha1: '8479c48ee98377bdf069a1d3783b44ff9a702384',
  });
  // inject calls the app without a network, so only the path of the full address is used.
  expect((await app.inject(new URL(offered.package_url).pathname)).body).toBe('PK three');
  expect(await check(3)).toEqual({ update_available: 0 });

  house.appUpdates.withdraw();
  expect(await check(1)).toEqual({ update_available: 0 });
});

it('takes nothing that an app would refuse', async () => {
  const { house } = await testServer();
  const update = { version_name: '', release_notes: '', force_update: 0 };
  // The name is empty in all three calls, yet the first two complain of the ending and the version
  // number: these are checked before the name. No file is written for them.
  expect(() => house.appUpdates.offer('next.zip', { ...update, version_code: 2 })).toThrow('.wgt');
  expect(() => house.appUpdates.offer('next.wgt', { ...update, version_code: 0 })).toThrow('above 0');
  expect(() => house.appUpdates.offer('next.wgt', { ...update, version_code: 2 })).toThrow('no name');
});
