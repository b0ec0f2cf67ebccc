import { readFileSync } from 'node:fs';
import type { CompiledEntry } from '../contract/content';
import type { DictionaryHitRecord, QueryType } from '../contract/dictionary';
import { openDatabase } from '../server/database/database';
import { Dictionary } from '../server/dictionary/dictionary';
import { commonForms, isAnswered, type CommonForm } from './commonForms';

/**
 * `npm run words -- LIST`: which words of a checklist the compiled dictionary knows. A line has a rank, a word and, for a Japanese one, its reading, divided
 * by tabs. A Japanese word counts when it is an entry, a Chinese one when it leads to any. Or a line has a language (jp or zh), what somebody types, the
 * headwords that may come first, divided by commas, and its kind: then it counts when one of them does. `--hits` prints the first hits of every word instead
 * of the words that miss. `npm run words -- --forms` takes what people make of the common words in place of a list: 先生は, 食べたくない.
 */
const SHARES_OF = [1000, 3000, 5000];
const HITS_SHOWN = 5;

interface Asked {
  line: string;
  kind?: string;
  list: DictionaryHitRecord[];
  isExact: boolean;
  isFound: boolean;
}

const [file, ...options] = process.argv.slice(2);
if (!file) throw new Error('Name a checklist: npm run words -- LIST');

const entries = JSON.parse(readFileSync('content/compiled/dictionary.json', 'utf8')) as CompiledEntry[];
const dictionary = new Dictionary(openDatabase(':memory:'));
dictionary.replace(entries);

const hitsOf = (language: QueryType, word: string) => {
  const languages: QueryType[] = language === 'jp' ? ['jp'] : ['jp', 'zh'];
  const { list, has_exact_match: isExact } = dictionary.lookUp(languages, word, { limit: HITS_SHOWN, offset: 0 });
  return { list, isExact };
};

function ask(line: string): Asked {
  const [rank, word = '', third, kind] = line.split('\t');
  if (rank === 'jp' || rank === 'zh') {
    const found = hitsOf(rank, word);
    const [first] = found.list;
    // A card that prints the phrase says so in place of its first meaning.
    const isFound = third!
      .split(',')
      .some((right) => first?.headword === right || first?.primary_gloss.startsWith(`${right}：`));
    return { line, kind, ...found, isFound };
  }
  const isJapanese = third !== undefined;
  const found = hitsOf(isJapanese ? 'jp' : 'zh', word);
  return { line, ...found, isFound: isJapanese ? found.isExact : found.list.length > 0 };
}

const askFor = (form: CommonForm): Asked => ({
  line: `${form.typed}\t${form.entry.headword}\t${form.kind}`,
  kind: form.kind,
  ...hitsOf('jp', form.typed),
  isFound: isAnswered(form, dictionary),
});

const words =
  file === '--forms'
    ? commonForms(entries).map(askFor)
    : readFileSync(file, 'utf8').split('\n').filter(Boolean).map(ask);

function printShare(asked: Asked[], name: string): void {
  const share = (100 * asked.filter(({ isFound }) => isFound).length) / asked.length;
  console.log(`${share.toFixed(1)} % of ${name}`);
}

for (const kind of new Set(words.flatMap(({ kind }) => kind ?? []))) {
  const asked = words.filter((one) => one.kind === kind);
  printShare(asked, `${asked.length} × ${kind}`);
}
for (const most of [...SHARES_OF.filter((count) => count < words.length), words.length])
  printShare(words.slice(0, most), `the first ${most}`);

const shown = ({ headword, kana, primary_gloss: gloss }: DictionaryHitRecord): string =>
  `${headword}${headword === kana ? '' : `【${kana}】`} ${gloss}`;

for (const { line, list, isExact, isFound } of words) {
  if (options.includes('--hits')) console.log([line, isExact ? '=' : '~', ...list.map(shown)].join('\t'));
  else if (!isFound) console.log([line, ...(list.length > 0 ? ['→', shown(list[0]!)] : [])].join('\t'));
}
