import { defineConfig } from '@playwright/test';
import { availableParallelism } from 'node:os';
import { launchOptions } from './e2e/kit/chromium';

/** They measure what they record: on a busy machine a browser drops parts of a take. These roads are walked last, and one by one (`--no-deps` walks them without the others). */
const ALONE = /\/(platform|voice)\.e2e\.ts$/;

export default defineConfig({
  testDir: 'e2e',
  testMatch: '*.e2e.ts',
  outputDir: '.artifacts/roads',
  globalSetup: './e2e/kit/freshInstall.ts',
  fullyParallel: true,
  workers: Math.min(4, Math.ceil(availableParallelism() / 2)),
  // A road that fails is walked once more. One that passes then is listed as flaky: it has a fault to be found, but holds nobody else up.
  retries: 1,
  forbidOnly: true,
  // Generous, so that a busy or slow machine comes to the end of a road, too. They cost time only where something is broken.
  timeout: 300_000,
  expect: { timeout: 60_000 },
  reporter: 'list',
  use: {
    launchOptions: launchOptions(),
    actionTimeout: 60_000,
    screenshot: 'only-on-failure',
    trace: { mode: 'retain-on-failure', screenshots: false },
  },
  projects: [
    { name: 'roads', testIgnore: ALONE },
    { name: 'alone', testMatch: ALONE, workers: 1, dependencies: ['roads'] },
  ],
});
