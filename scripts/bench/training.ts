/*
 * Takes three timings on one install with one learner and one book: the first in a browser page,
 * the other two as bare HTTP posts without a page. The learner joins the book before the page is
 * opened, and each timing ends in a printed row.
 */
import type { Walk } from '../../e2e/kit/browser';
import { Install, openAt } from '../../e2e/kit/install';
import { pngOf } from '../../server/handwriting/pen';
import { drawn } from '../../server/handwriting/testStrokes';
import { catalogueBook, newToken } from '../../server/learning/testing';
import { median, medianTime, row } from './figures';
import { timeToShow } from './timeToShow';

const ROUNDS = 15;

/** Opening the spelling page with the N5 book, saving its largest batch, and reading a drawn word. */
export async function benchTraining(walk: Walk): Promise<void> {
  const install = await Install.start(walk);
  const { house } = install;
  const learner = install.learner();
  const book = catalogueBook(house, 'n5');
  house.workbooks.join(learner.id, book);
  const words = house.workbooks.words(book);

  const phone = await learner.newPhone();
  const openings: number[] = [];
  // The page is opened anew in every round, and its loading stays outside the figure, which starts
  // with the tap.
  for (let round = 0; round < 5; round += 1) {
    const modes = await openAt(phone, '/pages/learn/training-select?type=spell');
    // The whole book is the last of the six to arrive.
    const shown = timeToShow(phone, { selector: '#source-book', text: `${words.length} 词` });
    // The watch above is started but not awaited yet: it settles only after this click, so
    // awaiting it first would hang.
    await modes.getByRole('button', { name: '拼写练习' }).click();
    openings.push(await shown);
  }
  row(`training, tap to six sources, a book of ${words.length} words`, median(openings), 'ms');

  // Odd places are known and even ones unknown, so 200 words give 100 of each. A shorter book
  // gives a smaller batch.
  const items = words.slice(0, 200).map((id, at) => ({
    entry_id: id,
    ...(at % 2 ? { familiarity: 3, mark_type: 'known' } : { familiarity: 0, mark_type: 'unknown' }),
  }));
  const batch = { training_kind: 'spell', workbook_id: book, items };
  // Only the token is new in each round; the items stay the same.
  const saving = await medianTime(ROUNDS, () =>
    learner.post('/workbook/batchSaveEntryState', { ...batch, client_token: newToken() }),
  );
  row('training, saving a batch of 200, half of them wrong', saving, 'ms');

  const picture = pngOf(drawn('あたたかい'));
  // Stored before the clock starts, one for each round: every post pops one, and an empty list
  // would throw at `.id`.
  const uploads = await Promise.all(Array.from({ length: ROUNDS }, () => house.uploads.keep(learner.id, picture)));
  const reading = await medianTime(ROUNDS, () =>
    learner.post('/workbook/handwritingKanaSubmit', { entry_id: words[0], attachment_id: uploads.pop()!.id }),
  );
  row('training, reading a drawn word of five kana', reading, 'ms');
}
