// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { catalogueBook } from '../../../server/learning/testing';
import { ClassicLearner } from '../../testing/classicLearner';
import { TestApp } from '../../testing/openApp';
import { newStudy } from '../../testing/study';

/**
 * Studying a book to its end takes many steps, so these tests get 60 seconds each.
 */
const SLOW = 60_000;

it(
  'studies a book of one word to its end, begins it anew, and goes on with it on a second phone',
  async () => {
    const study = await newStudy({ words: 1 });
    const { app, server, learner, bookId, entryIds } = study;
    const detail = `/pages/wordbook/index?workbook_id=${bookId}`;
    await app.open(detail);
    await app.tap('开始刷词');
    await new ClassicLearner(study).studies();
    // The restart makes the page show what was kept, not what it still had in memory.
    await app.restart(detail);
    expect(app.text()).toContain('已学 1 / 1（100%）');
    await app.tap('开始刷词');
    await app.tap('重新学习');

    // A second app on the same server and account starts without the first one's state, so 0 / 1
    // has to come from the server.
    const second = new TestApp(server, learner);
    await second.open(detail);
    expect(second.text()).toContain('已学 0 / 1（0%）');
    await second.tap('开始刷词');
    const again = new ClassicLearner({ ...study, app: second });
    await again.studies();
    expect(again.cards).toEqual(entryIds);
    // The word was studied on both phones, yet the sum is 1: the repetition does not add to it.
    expect(server.house.studyEvents.sum(learner.id, 'words')).toBe(1);
  },
  SLOW,
);

it(
  'shows a chapter as learned after it was studied',
  async () => {
    const study = await newStudy();
    const { app, server } = study;
    const bookId = catalogueBook(server.house, 'restaurant');
    const detail = `/pages/wordbook/index?workbook_id=${bookId}`;
    const [chapter] = server.house.workbooks.chapters(bookId);
    await app.open(detail);
    await app.tap('词汇章节');
    await app.tap(chapter!.title);
    // `bookId` replaces the one from `newStudy`, as the chapter belongs to the catalogue's book.
    await new ClassicLearner({ ...study, bookId }).studies();

    await app.restart(detail);
    await app.tap('词汇章节');
    expect(app.text()).toContain(`已学 ${chapter!.entryIds.length} / `);
    // Exactly one chapter may be complete; the others must not be marked along with it.
    expect(app.controls(/词 ?100%$/)).toHaveLength(1);
  },
  SLOW,
);
