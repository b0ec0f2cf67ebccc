// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { catalogueBook } from '../../../server/learning/testing';
import { book } from '../../../server/workbook/testLibrary';
import { newApp } from '../../testing/openApp';

const material = (example: string) => [
  { gloss: '餐位', englishGloss: 'table', example, exampleTranslation: '有位子吗？' },
];

async function withBook() {
  const app = await newApp();
  const { house } = app.server;
  const entryId = house.dictionary.named('席', 'せき')!.id;
  // Replaces the catalogue with one book of the same key and the same word, so a second call
  // changes the example sentence and nothing else.
  const write = (example: string) =>
    house.catalogue.replace([{ ...book('scene', [entryId]), materials: { [entryId]: material(example) } }]);
  // The book has to be in the catalogue before its id is looked up below.
  write('席はありますか。');
  return { app, entryId, bookId: catalogueBook(house, 'scene'), write };
}

it('a card shows what a book says of the word only when it is opened from there, and follows a correction', async () => {
  const { app, entryId, bookId, write } = await withBook();
  // The same word without a book in the address: the book's material must not appear, although the
  // book exists.
  await app.open(`/pages/word/detail?id=${entryId}`);
  expect(app.text()).not.toContain('本词本资料');

  await app.open(`/pages/word/detail?id=${entryId}&workbook_id=${bookId}`);
  await app.pass({ seconds: 6 });
  expect(app.text()).toMatch(/本词本资料.*餐位.*table.*席はありますか。/s);

  // The card stays open, with no tap and no navigation in between. The corrected sentence has to
  // reach it within the six seconds that follow.
  write('席は空いていますか。');
  await app.pass({ seconds: 6 });
  expect(app.text()).toContain('席は空いていますか。');
});

it('the first card of a daily task has it before anything more is asked', async () => {
  const { app, entryId, bookId } = await withBook();
  // The learner joins the book first, so that the daily task has a word to show.
  await app.learner.post('/workbook/join', { workbook_id: bookId });
  // With the request for the entry failing, the material can only come from what the task itself
  // delivered.
  app.network.fail(`/dict/entries/id/${entryId}`);
  await app.open(`/pages/learn/classic?workbook_id=${bookId}`);
  expect(app.text()).toMatch(/本词本资料.*席はありますか。/s);
});
