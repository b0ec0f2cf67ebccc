import { chromium, type LaunchOptions } from '@playwright/test';
import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import { debianInstaller, findOnPath, isProgram } from './program';
import { toneWav } from './tone';

const VOICE = resolve('node_modules/.cache/varnelo/voice.wav');

const findChromium = (): string | undefined =>
  findOnPath('chromium', 'chromium-browser', 'google-chrome') ?? [chromium.executablePath()].find(isProgram);

/** The Chromium on PATH; without one Debian's is installed, or else the one that Playwright brings. */
function provideChromium(): string {
  const installers = [debianInstaller('chromium'), 'npx playwright install chromium'];
  let found = findChromium();
  for (const command of installers) {
    if (found) return found;
    console.log(`No Chromium found: ${command}`);
    spawnSync(command, { shell: true, stdio: 'inherit' });
    found = findChromium();
  }
  if (!found) throw new Error('The browser roads need a Chromium on PATH');
  return found;
}

/** A browser whose microphone hears a tone, as soon as a page may use it. */
export function launchOptions(): LaunchOptions {
  if (!existsSync(VOICE)) {
    mkdirSync(dirname(VOICE), { recursive: true });
    writeFileSync(VOICE, toneWav(2));
  }
  return {
    executablePath: provideChromium(),
    args: [
      // Each phone would bring the pages of an address bar that nobody sees, which take longer to start than the app. Chromium heeds the last
      // such list only: this one replaces Playwright's.
      '--disable-features=WebUIOmniboxPopup,WebUIOmniboxAimPopup',
      '--use-fake-device-for-media-stream',
      `--use-file-for-fake-audio-capture=${VOICE}`,
      // As in a real window: no sound before the first tap.
      '--autoplay-policy=document-user-activation-required',
    ],
  };
}
