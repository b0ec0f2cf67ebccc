import { readFileSync } from 'node:fs';
import type { CompiledEntry } from '../contract/content';
import type { DictionaryHitRecord } from '../contract/dictionary';
import { openDatabase } from '../server/database/database';
import { Dictionary } from '../server/dictionary/dictionary';

/**
 * `npm run words -- LIST`: which words of a checklist the compiled dictionary knows. Each line has a rank, a word and, for a Japanese one, its reading,
 * divided by tabs. A Japanese word counts when it is an entry, a Chinese one when it leads to any. `--hits` prints the first hits of every word instead of the
 * words that find nothing.
 */
const SHARES_OF = [1000, 3000, 5000];
const HITS_SHOWN = 5;

const [file, ...options] = process.argv.slice(2);
if (!file) throw new Error('Name a checklist: npm run words -- LIST');

const dictionary = new Dictionary(openDatabase(':memory:'));
dictionary.replace(JSON.parse(readFileSync('content/compiled/dictionary.json', 'utf8')) as CompiledEntry[]);

const lines = readFileSync(file, 'utf8').split('\n').filter(Boolean);
const words = lines.map((line) => {
  const [rank = '', word = '', reading] = line.split('\t');
  const isJapanese = reading !== undefined;
  const { list, has_exact_match: isExact } = dictionary.lookUp(isJapanese ? ['jp'] : ['jp', 'zh'], word, {
    limit: HITS_SHOWN,
    offset: 0,
  });
  return { rank: Number(rank), line, list, isExact, isFound: isJapanese ? isExact : list.length > 0 };
});

for (const most of [...SHARES_OF.filter((count) => count < words.length), words.length]) {
  const asked = words.slice(0, most);
  const share = (100 * asked.filter(({ isFound }) => isFound).length) / asked.length;
  console.log(`${share.toFixed(1)} % of the first ${most}`);
}

const shown = ({ headword, kana, primary_gloss: gloss }: DictionaryHitRecord): string =>
  `${headword}${headword === kana ? '' : `【${kana}】`} ${gloss}`;

for (const { line, list, isExact, isFound } of words) {
  if (options.includes('--hits')) console.log([line, isExact ? '=' : '~', ...list.map(shown)].join('\t'));
  else if (!isFound) console.log(line);
}
