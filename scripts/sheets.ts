/*
 * Runs the `everyPage` tests with `SHEETS` set, then joins the pictures found in one folder per
 * state into numbered sheets. The run must end before the folders are read, hence the blocking
 * `spawnSync`. A browser page serves as the layout tool: each sheet is an HTML grid that is
 * photographed in turn.
 */
import { chromium } from '@playwright/test';
import { mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { spawnSync } from 'node:child_process';
import { launchOptions } from '../e2e/kit/chromium';

/** `npm run sheets`, or `npm run sheets -- pages/shop/`: photographs the built app's pages and lays them side by side, for looking at. */
const PICTURES = '.artifacts/pages';
const SHEETS = '.artifacts/sheets';
const COLUMNS = 5;
const A_SHEET = 10;

for (const folder of [PICTURES, SHEETS]) rmSync(folder, { recursive: true, force: true });
/**
 * The first argument filters test titles; the default `.` is a pattern that matches any title.
 */
const [wanted = '.', ...options] = process.argv.slice(2);
const road = spawnSync('npx', ['playwright', 'test', 'everyPage', '--grep', wanted, ...options], {
  env: { ...process.env, SHEETS: '1' },
  stdio: 'inherit',
});
// The status is null when a signal ended the run, which counts as failure. Sheets are still
// attempted after failed tests.
process.exitCode = road.status ?? 1;

mkdirSync(SHEETS, { recursive: true });
const browser = await chromium.launch(launchOptions());
const page = await browser.newPage({ viewport: { width: 2000, height: 1800 } });
for (const state of readdirSync(PICTURES)) {
  const figures = readdirSync(`${PICTURES}/${state}`).map((name) => {
    const picture = readFileSync(`${PICTURES}/${state}/${name}`, 'base64');
    return `<figure style="margin:4px"><figcaption>${name}</figcaption><img src="data:image/png;base64,${picture}"></figure>`;
  });
  // 23 pictures give sheets 1, 2 and 3, with 10, 10 and 3 of them.
  for (let at = 0; at < figures.length; at += A_SHEET) {
    const grid = `display:inline-grid;grid-template-columns:repeat(${COLUMNS},auto);background:#ccc;font:16px sans-serif`;
    await page.setContent(`<main style="${grid}">${figures.slice(at, at + A_SHEET).join('')}</main>`);
    const path = `${SHEETS}/${state}-${at / A_SHEET + 1}.png`;
    await page.locator('main').screenshot({ path });
    console.log(path);
  }
}
await browser.close();
