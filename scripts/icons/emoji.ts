import { execFileSync } from 'node:child_process';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

// `npm run emoji [-- FONT]`: cuts the emoji that the app shows out of Noto Color Emoji, for systems that have none of their own. It needs
// that font (Debian: fonts-noto-color-emoji) and `pyftsubset` (pip install fonttools brotli).

const [font = '/usr/share/fonts/truetype/noto/NotoColorEmoji.ttf'] = process.argv.slice(2);

/** What the shipped font holds. It only grows: learners may have written any of these. */
const LIST = 'scripts/icons/emoji.txt';

const sources = ['app', 'content', 'server'].flatMap((folder) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => /(?<!\.test)\.(vue|ts|json)$/.test(file))
    .map((file) => join(folder, file)),
);

const shown = [LIST, ...sources].flatMap(
  (file) =>
    readFileSync(file, 'utf8').match(
      /\p{Emoji_Presentation}|\p{Extended_Pictographic}\uFE0F|(?=[^\0-\uFFFF])\p{Emoji}/gu,
    ) ?? [],
);
const emoji = [...new Set(shown.map((one) => `${one.replace('\uFE0F', '')}\uFE0F`))].sort();

writeFileSync(LIST, `${emoji.join('')}\n`);
execFileSync('pyftsubset', [
  font,
  `--text-file=${LIST}`,
  '--flavor=woff2',
  '--output-file=public/static/fonts/emoji.woff2',
]);
console.log(`${emoji.length} emoji`);
