/*
 * Times dictionary searches over HTTP among the shipped entries and 200,000 invented ones. The
 * invented entries are made first, then the dictionary takes in all of them, and then each kind of
 * text is typed round after round over one kept connection. Inventing draws on a generator with a
 * fixed start, so two runs over the same shipped entries search the same words. Another function
 * puts entries into a house that is already in use.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { Agent } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { CompiledEntry } from '../../contract/content';
import { kanaToRomaji } from '../../contract/japanese/romaji';
import { buildApp } from '../../server/app';
import { inTransaction } from '../../server/database/database';
import { type House, openHouse } from '../../server/house';
import { readSettings } from '../../server/settings';
import { answerTime, median, percentile, row } from './figures';

const ENTRIES = 200_000;
/**
 * Rounds that count: one more is run before them.
 */
const ROUNDS = 40;

/** What people type, by the trouble that each kind makes: most of these lead to thousands of entries. */
const typed: Record<string, { path: string; texts: string[] }> = {
  'one kana': { path: 'entries/suggest', texts: [...'あいかしたとんは'] },
  'a common kanji': { path: 'entries/suggest', texts: [...'日人学生大時出本'] },
  'the beginning of a word': {
    path: 'entries/suggest',
    texts: ['たべ', 'がっこ', 'しょう', 'べんき', '学校', '食べま', '日本'],
  },
  'romaji, letter by letter': {
    path: 'entries/suggest',
    texts: ['k', 'ky', 'kyo', 'kyou', 's', 'sh', 'shi', 'shin', 'shinb', 'shinbun', 'situmon', 't', 'ta', 'tabe'],
  },
  'an inflected word': {
    path: 'entries/suggest',
    texts: ['食べました', '行かなかった', 'benkyoushimasu', '食べたくなかった', '飲んじゃった'],
  },
  'what is no word': {
    path: 'entries/suggest',
    texts: ['三本', 'さんぼん', 'どっか', '見てらんない', '道に迷って', '電話かけて', '明日学校に行きます'],
  },
  'a word within many meanings': { path: 'entries?query_type=zh', texts: ['的', '吃', '时间', '学习', '东西', '喜欢'] },
  nonsense: { path: 'entries/suggest', texts: ['xqzvv', 'ゑゐゑ', '龘龘', '😀', '%', 'んんん'] },
};

/** Fills a data folder of its own, types into it over HTTP and prints how long the answers take. */
export async function benchDictionary(): Promise<void> {
  const dataFolder = mkdtempSync(join(tmpdir(), 'varnelo-bench-'));
  const house = openHouse(readSettings({ VARNELO_DATA: dataFolder }));
  const agent = new Agent({ keepAlive: true });
  const app = await buildApp(house);
  try {
    const entries = JSON.parse(readFileSync('content/compiled/dictionary.json', 'utf8')) as CompiledEntry[];
    const all = [...entries, ...inventedEntries(entries)];
    // Starts once the entries are made, so that only taking them in is timed.
    const startedAt = performance.now();
    house.dictionary.replace(all);
    row(`dictionary, taking in ${all.length} entries`, (performance.now() - startedAt) / 1000, 's');
    // Port 0 lets the system choose a free one, and the returned address names it.
    const address = `${await app.listen({ host: '127.0.0.1', port: 0 })}/api/dict`;

    for (const [kind, { path, texts }] of Object.entries(typed)) {
      const times: number[] = [];
      // Runs 41 rounds and keeps 40: seven texts make 280 times.
      for (let round = 0; round <= ROUNDS; round++) {
        for (const text of texts) {
          // A path that already has a query, as the one for meanings, goes on with an ampersand.
          const query = `${path.includes('?') ? '&' : '?'}page=1&page_size=10&keyword=${encodeURIComponent(text)}`;
          const time = await answerTime(`${address}/${path}${query}`, agent);
          // The first round reads what later ones find in memory, as after any start.
          if (round > 0) times.push(time);
        }
      }
      row(`dictionary, ${kind}: median`, median(times), 'ms');
      row(`dictionary, ${kind}: 95th percentile`, percentile(times, 0.95), 'ms');
    }
  } finally {
    // Closes the kept connections first, so that the server doesn't have to wait for them.
    agent.destroy();
    await app.close();
    house.db.close();
    rmSync(dataFolder, { recursive: true });
  }
}

/** Put together from parts of real words, so that common characters, readings and meanings are as common as they are. */
export function inventedEntries(entries: CompiledEntry[]): CompiledEntry[] {
  const parts = entries.flatMap((entry) => entry.pos_list);
  // Only segments with a reading are taken, since each piece must add to both headword and kana.
  // Repeated pieces stay in the list, which makes a frequent one as likely as it is in the
  // examples.
  const pieces = parts
    .flatMap((part) => part.examples.flatMap((example) => example.furigana_segments))
    .flatMap(({ base, ruby }) => (ruby ? [{ base, ruby }] : []));
  const meanings = parts.flatMap((part) => part.senses.flatMap((sense) => sense.zh_gloss.split('；')));

  // The same words on every run.
  let state = 7;
  // A linear congruential generator: the shift keeps the state an unsigned 32-bit number, and the
  // division brings it to at least 0 and below 1. From 7 the first state is 1,025,555,898, which
  // gives about 0.239.
  const chance = (): number => (state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0) / 2 ** 32;
  // A chance below 1 keeps the index within the list. The list must not be empty, or the result is
  // undefined.
  const any = <Item>(items: Item[]): Item => items[Math.floor(chance() * items.length)]!;

  return Array.from({ length: ENTRIES }, (_, index): CompiledEntry => {
    // The ids below derive from this one: entry 1,000,000 has part 10,000,001 and sense
    // 100,000,001.
    const id = 1_000_000 + index;
    // Each draw moves the generator on, so one draw more or less, or another order, changes all
    // words after it. The first draw, 0.239, is below 0.6 and makes a word of two pieces.
    const word = chance() < 0.6 ? [any(pieces), any(pieces)] : [any(pieces)];
    const isVerb = chance() < 0.1;
    // The ending goes on headword and kana alike, to keep the reading in step with the writing.
    const headword = word.map(({ base }) => base).join('') + (isVerb ? 'る' : '');
    const kana = word.map(({ ruby }) => ruby).join('') + (isVerb ? 'る' : '');
    const romaji = kanaToRomaji(kana);
    const pos = isVerb ? '动词' : '名词';
    // Half of the entries have one meaning. The others have two, the second of them run together
    // from two real ones.
    const gloss = chance() < 0.5 ? any(meanings) : `${any(meanings)}；${any(meanings)}${any(meanings)}`;
    return {
      id,
      headword,
      kana,
      romaji,
      common: false,
      related: [],
      pos_list: [
        {
          id: id * 10 + 1,
          pos,
          display_label: pos,
          learning_pos: pos,
          jlpt_level: 0,
          kana,
          romaji,
          pitch: '0',
          senses: [{ id: id * 100 + 1, sense_no: 1, zh_gloss: gloss, jp_gloss: '', tags: [] }],
          examples: [],
          phrases: [],
          inflection: isVerb ? 'v1' : '',
        },
      ],
      memory_tip: { components: [], mnemonic: '', fun_memory: '', association: '', contrast: '', scenario: '' },
    };
  });
}

/** Beside a running server. The revision stays, or the server would put the shipped entries back in the middle of the measure. */
export function replaceDictionary({ db, dictionary }: House, entries: CompiledEntry[]): void {
  inTransaction(db, () => {
    // Read before the replacement and written back after it. One transaction holds both, so new
    // entries are never committed with another digest.
    const revision = dictionary.revision();
    dictionary.replace(entries);
    db.prepare('UPDATE dictionary_file SET digest = ?').run(revision);
  });
}
