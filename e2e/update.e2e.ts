import { execFileSync } from 'node:child_process';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import { startDevApp } from './kit/devApp';
import { expect, test } from './kit/fixtures';

/** What stands in the browser's storage for the app. */
const stored = (page: Page, key: string) => page.evaluate((name) => localStorage.getItem(`varnelo:${name}`), key);

test('an installed app replaces itself by the package that the operator offers', async ({ walk }) => {
  const data = await mkdtemp(join(tmpdir(), 'varnelo-data-'));
  walk.afterwards(() => rm(data, { recursive: true }));
  const file = join(data, 'next.wgt');
  await writeFile(file, `PK${'package'.repeat(50_000)}`);
  const server = await walk.startServer(data);
  execFileSync('npx', ['tsx', 'server/operator.ts', 'update', 'offer', file, '999', '9.9'], {
    env: { ...process.env, VARNELO_DATA: data },
  });

  const app = await startDevApp(walk, server);
  const page = await walk.openPhone(`${app}?device=android`);
  // Android asks by itself, at each start until it hears a yes; the app then asks no more.
  await page.getByRole('button', { name: '不同意并退出' }).click();
  await expect(page.getByText('应用已退出')).toBeVisible();
  await page.reload();
  await page
    .getByRole('alertdialog', { name: '服务协议和隐私政策' })
    .getByRole('button', { name: '同意并继续' })
    .click();

  // The phone draws the dialogs itself, so there is nothing to find but the place of the button.
  const sheet = page.locator('[data-phone] > canvas');
  const tapButton = () => sheet.click({ position: { x: 250, y: 586 } });
  await tapButton();
  await page.waitForFunction(() => localStorage.getItem('varnelo:app_hot_update_version_code'));
  expect(await stored(page, 'app_hot_update_version_code')).toBe('999');

  // After the restart the app counts as the new version.
  const checked = page.waitForRequest(/app_update\/check\?.*version_code=999$/);
  await tapButton();
  await checked;
});
