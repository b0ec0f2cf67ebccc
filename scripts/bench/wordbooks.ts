/*
 * Fills an install with a large dictionary and its books, then times three kinds of request
 * against it. The filling goes straight to the house and is not timed. The dictionary must be
 * replaced first, since the titles and word ids of the books are taken from its entries.
 */
import { readFileSync } from 'node:fs';
import type { CompiledEntry } from '../../contract/content';
import type { Walk } from '../../e2e/kit/browser';
import { Install } from '../../e2e/kit/install';
import { inTransaction } from '../../server/database/database';
import { inventedEntries, replaceDictionary } from './dictionary';
import { medianTime, row } from './figures';

/**
 * The dictionary needs at least as many entries, for book number `at` takes its title from entry
 * `at`.
 */
const PUBLIC_BOOKS = 10_000;
const WORDS_A_BOOK = 50;
const LARGEST_BOOK = 10_000;
const CSV_ROWS = 1000;

/** Searching, making and importing books over HTTP, with a large dictionary and many public books. */
export async function benchWordbooks(walk: Walk): Promise<void> {
  const install = await Install.start(walk);
  const { db, ownBooks } = install.house;
  const learner = install.learner();
  const shipped = JSON.parse(readFileSync('content/compiled/dictionary.json', 'utf8')) as CompiledEntry[];
  const entries = [...shipped, ...inventedEntries(shipped)];
  replaceDictionary(install.house, entries);

  // A window on the entries: book 3 holds entries 3 to 52 and shares 49 of its 50 words with book
  // 4.
  const idsFrom = (start: number, count: number): number[] => entries.slice(start, start + count).map(({ id }) => id);
  const makeBook = (title: string, ids: number[]): number =>
    ownBooks.create(install.learner().id, {
      title,
      description: '',
      category_primary: 'gaopin',
      cover_image: '',
      is_public: 1,
      allow_collect: 1,
      source_workbook_ids: [],
      entry_ids: ids,
    });
  // One transaction for all of them, or SQLite would commit each book by itself.
  inTransaction(db, () => {
    for (let at = 0; at < PUBLIC_BOOKS; at += 1)
      makeBook(`${entries[at]!.headword}词汇 ${at}`, idsFrom(at, WORDS_A_BOOK));
  });
  const largest = makeBook('万词', []);
  ownBooks.append(largest, idsFrom(0, LARGEST_BOOK));

  // The first keyword is part of every title made above. `%` is a wildcard in SQL's LIKE, so it
  // matches nothing only if the search takes it literally.
  for (const [kind, keyword] of Object.entries({ 'all match': '词', 'few match': 'n5', 'none matches': '%' })) {
    const time = await medianTime(40, () => learner.get('/workbook/index', { keyword, page_size: 50 }));
    row(`wordbooks, a page of ${PUBLIC_BOOKS} books, ${kind}`, time, 'ms');
  }
  // Counts up so that each copy has a title of its own.
  let copies = 0;
  const copy = () => learner.post('/workbook/create', { title: `副本 ${++copies}`, source_workbook_ids: [largest] });
  row(`wordbooks, making a book of ${LARGEST_BOOK} words`, await medianTime(9, copy), 'ms');

  const lines = entries.slice(0, CSV_ROWS).map(({ headword, kana }) => `${headword},${kana}`);
  const body = new FormData();
  body.set('file', new Blob([lines.join('\n')]), 'words.csv');
  // `fetch` does not reject on an error status, so the answer is searched for a matched entry: a
  // quick refusal would otherwise pass for a good time. No content type is set, as `fetch` adds it
  // with the boundary of the form.
  const preview = async (): Promise<void> => {
    const request = { method: 'POST', headers: { token: learner.token }, body };
    const answer = await (await fetch(`${install.address}/api/workbook/importCsvPreview`, request)).text();
    if (!answer.includes('"entry_id"')) throw new Error(answer);
  };
  row(`wordbooks, matching a CSV file of ${CSV_ROWS} rows`, await medianTime(9, preview), 'ms');
}
