/*
 * Runs the schedule, the queue and the submissions against a test server whose clock is moved by
 * hand. learnerWithBook sets up one learner who has joined a book; the cases then learn or
 * schedule words, let days pass and compare the answers with worked-out figures. What the learner
 * does goes mainly through the HTTP routes, while the house is asked directly for memories, diary
 * sums and schedules. Days in the expectations are counted from the day the clock shows at that
 * moment, so the place of each clock.pass matters.
 */
import { describe, expect, it } from 'vitest';
import type { ReviewResult } from '../../contract/vocabulary/review';
import type { TodayPlan } from '../../contract/vocabulary/workbook';
import { businessDay } from '../clock';
import { catalogueBook, granted, newToken, restartBook } from '../learning/testing';
import { testServer } from '../testing';
import { reviewQueue, reviewWord, scheduleKnownWord, scheduleWords } from './testing';

/**
 * The word is the first of the book, and learn passes the same state whether or not it was
 * flawless, so that flag is the only difference between two such calls.
 */
async function learnerWithBook() {
  const server = await testServer({ shipped: true });
  const { house } = server;
  const me = server.learner();
  const bookId = catalogueBook(house, 'n5');
  house.workbooks.join(me.id, bookId);
  const words = house.workbooks.words(bookId);
  const learn = (entryId: number, flawless = true) =>
    house.learnedWords.learn(me.id, house.workbooks.visible(me.id, bookId), {
      entryId,
      flawless,
      state: { familiarity: 1, mark_type: 'known' },
    });
  const plan = async () => granted(await me.get<{ today: TodayPlan }>('/workbook/todayPlan')).today;
  const due = async () => (await reviewQueue(me)).list;
  // Takes the first row of a year's window, so it speaks for a word only while no other is
  // scheduled before it. An empty queue would make it throw.
  const daysAhead = async () => (await reviewQueue(me, { window_days: 365 })).list[0]!.days_from_today;
  return { ...server, me, bookId, words, word: words[0]!, learn, plan, due, daysAhead };
}

describe('the schedule', () => {
  // Each interval is what the queue shows right after an answer. In the first case the clock
  // passes 1, 7, 32 and 118 days before the four answers; the closing 365 is only read, and just
  // fits into the window.
  it.each([
    { flawless: true, intervals: [7, 32, 118, 365], familiarities: [4, 5, 5, 5] },
    { flawless: false, intervals: [3, 8, 22, 54], familiarities: [3, 4, 5, 5] },
  ])('of a word that is always known grows by $intervals', async ({ flawless, intervals, familiarities }) => {
    const { house, clock, me, word, learn, due, daysAhead, plan } = await learnerWithBook();
    learn(word, flawless);
    expect([await due(), await daysAhead()]).toEqual([[], 1]);
    const seen = [];
    for (const days of [1, ...intervals.slice(0, -1)]) {
      clock.pass({ days });
      // The login of the test would run out over the months.
      const { list } = house.reviews.queue(me.id, { window_days: 0, limit: 1, page: 1, queue_token: '' });
      const { entry_id, task_key, business_date } = list[0]!;
      house.reviews.submit(me.id, newToken(), { entry_id, task_key, business_date, result: 'known' });
      const next = house.reviews.queue(me.id, { window_days: 365, limit: 1, page: 1, queue_token: '' }).list[0]!;
      seen.push([next.days_from_today, next.user_entry_state.familiarity]);
      // Asked in the first round only, because the plan is fetched with the login.
      if (seen.length === 1) expect(await plan()).toMatchObject({ new_done: 0, review_done: 1, mastered: 0 });
    }
    expect(seen).toEqual(intervals.map((days, at) => [days, familiarities[at]]));
    // Both cases end at familiarity 5, which counts as mastered.
    expect(house.schedules.today(me.id).mastered).toBe(1);
  });

  it.each<ReviewResult | 'left open'>(['known', 'unknown', 'left open'])(
    'brings an unknown word once more today and again tomorrow, when the second pass is %s',
    async (second) => {
      const { house, clock, me, word, due, plan } = await learnerWithBook();
      scheduleWords(house, me.id, [word]);
      const first = granted(await reviewWord(me, (await due())[0]!, 'unknown'));
      // The receipt counts 0 for an unknown word, while the plan below shows one review done: the
      // diary entry is written at the first pass, whatever the answer was.
      expect(first).toMatchObject({ requeue_same_day: 1, counted_as_review_completed_today: 0 });
      expect(await due()).toMatchObject([
        { task_kind: 'same_day_second', task_key: first.next_task_key, user_entry_state: { familiarity: 0 } },
      ]);
      // Taken after the first pass, which has already changed it, to show that the second pass
      // leaves it alone.
      const memory = house.schedules.memory(me.id, word);

      if (second !== 'left open') {
        expect(granted(await reviewWord(me, (await due())[0]!, second))).toMatchObject({
          requeue_same_day: 0,
          counted_as_review_completed_today: Number(second === 'known'),
        });
      }
      // Still 1 after the second pass, which adds nothing to the diary. Only a pass that was left
      // open keeps the word among those that need a review.
      expect(await plan()).toMatchObject({ need_review: Number(second === 'left open'), review_done: 1 });
      expect(house.schedules.memory(me.id, word)).toEqual(memory);
      clock.pass({ days: 1 });
      // The second pass belonged to yesterday, so even when it was left open the word falls back
      // to the due day that the first pass has set.
      expect(await due()).toMatchObject([{ task_kind: 'scheduled_review', days_from_today: 0 }]);
      expect(house.wrongWords.list(me.id, 'active', { limit: 1, offset: 0 }).total).toBe(0);
    },
  );

  it('stays as it is when the word is learned again', async () => {
    const { house, clock, me, bookId, word, learn, due, daysAhead } = await learnerWithBook();
    learn(word);
    clock.pass({ days: 1 });
    granted(await reviewWord(me, (await due())[0]!));
    restartBook(house, me.id, bookId);
    expect(learn(word, false)).toBe(true);
    // A schedule begun anew would be due tomorrow. 7 days and familiarity 4 are the figures of a
    // flawless word after its first known review, so the mistake made this time changes nothing.
    expect([await daysAhead(), house.wordStates.of(me.id, word).familiarity]).toEqual([7, 4]);
  });
});

describe('the queue', () => {
  it('brings what was forgotten first, then new and known words in turns, so that a short round holds some of each', async () => {
    const { house, clock, me, words, due } = await learnerWithBook();
    const [forgotten, mistaken, newest, older, oldest, ...known] = words as [
      number,
      number,
      number,
      number,
      number,
      ...number[],
    ];
    // Learned with a mistake, which puts it ahead of the other first reviews, although newest
    // falls due later.
    house.schedules.begin(me.id, mistaken, false);
    scheduleWords(house, me.id, [forgotten]);
    granted(await reviewWord(me, (await due())[0]!, 'unknown'));
    clock.pass({ days: 21 });
    // Due today, 40 and 80 days ago, and each learned one day before that. Among flawless first
    // reviews the one that fell due last leads.
    [newest, older, oldest].forEach((word, at) => scheduleWords(house, me.id, [word], -40 * at));
    const overdue = { twice: known[3]!, thrice: known[0]!, byTheLongest: known[2]!, today: known[1]! };
    // Known words are ranked by the days overdue plus one, divided by the interval: 21 / 10 = 2.1
    // for twice, 10 / 3 = 3.3 for thrice, 51 / 100 = 0.51 for byTheLongest and 1 / 8 for today.
    // The one overdue by the most days is therefore only third.
    scheduleKnownWord(house, me.id, overdue.twice, { intervalDays: 10, dueInDays: -20 });
    scheduleKnownWord(house, me.id, overdue.thrice, { intervalDays: 3, dueInDays: -9 });
    scheduleKnownWord(house, me.id, overdue.byTheLongest, { intervalDays: 100, dueInDays: -50 });
    scheduleKnownWord(house, me.id, overdue.today, { intervalDays: 8, dueInDays: 0 });

    const { thrice, twice, byTheLongest, today } = overdue;
    // After the forgotten word the two kinds alternate, a first review before a known word:
    // mistaken, thrice, newest, twice and so on.
    const order = [forgotten, mistaken, thrice, newest, twice, older, byTheLongest, oldest, today];
    expect((await due()).map(({ entry_id }) => entry_id)).toEqual(order);
  });

  it('lists what is due before what comes later, counts the whole window, and leaves out what the dictionary has lost', async () => {
    const { house, me, words, plan } = await learnerWithBook();
    // Five of the six fall within 7 days, the one due in 8 does not. Pages of 3 rows therefore end
    // with a second page of 2.
    [0, -3, 1, 7, 8, 0].forEach((days, at) => scheduleWords(house, me.id, [words[at]!], days));
    // An id that the dictionary does not have. It is due today, yet neither the rows nor the
    // counts include it.
    scheduleWords(house, me.id, [987_654_321]);
    const first = await reviewQueue(me, { window_days: 7, limit: 3 });
    const second = await reviewQueue(me, { window_days: 7, limit: 3, page: 2, queue_token: first.queue_token });

    // Both fell due today with the same interval, so the entry id decides. The word that is three
    // days overdue follows them, as newer first reviews lead.
    const dueToday = [words[0]!, words[5]!].sort((one, other) => one - other);
    expect([...first.list, ...second.list].map((row) => [row.entry_id, row.days_from_today, row.due])).toEqual([
      ...dueToday.map((id) => [id, 0, 1]),
      [words[1], -3, 1],
      [words[2], 1, 0],
      [words[3], 7, 0],
    ]);
    expect([first.has_more, second.has_more]).toEqual([true, false]);
    expect(first).toMatchObject({ v1_due_count: 3, window_counts: { today: 3, tomorrow: 1, week: 5 } });
    expect((await plan()).need_review).toBe(3);
  });

  it('refuses a later page once a word was reviewed or the day has changed', async () => {
    const { house, clock, me, words } = await learnerWithBook();
    scheduleWords(house, me.id, words.slice(0, 4));
    const changes = [async () => reviewWord(me, (await reviewQueue(me)).list[0]!), async () => clock.pass({ days: 1 })];
    // Each round takes a fresh token, so that only its own change can make it stale: first a
    // review count that went up, then the date alone.
    for (const change of changes) {
      const { queue_token } = await reviewQueue(me, { limit: 1 });
      await change();
      const later = await me.get('/workbook/learningReviewQueue', { limit: 1, page: 2, queue_token });
      expect(later.msg).toBe('learning_review_task_stale');
    }
  });
});

describe('a submission', () => {
  it('counts once, and gets its receipt again days later', async () => {
    const { house, clock, me, word, due } = await learnerWithBook();
    scheduleWords(house, me.id, [word]);
    const [row, token] = [(await due())[0]!, newToken()];
    const receipt = granted(await reviewWord(me, row, 'known', token));
    clock.pass({ days: 3 });
    // The receipt has to be found before the task is checked, or the word, already reviewed, would
    // be refused as stale.
    expect(granted(await reviewWord(me, row, 'known', token))).toEqual(receipt);
    expect((await reviewWord(me, row, 'unknown', token)).msg).toBe('learning_review_client_token_conflict');
    expect(house.studyEvents.sum(me.id, 'reviews')).toBe(1);
  });

  it.each([
    { when: 'before midnight', daysLate: 1, bookedOn: 'its own day', booked: -1 },
    { when: 'days ago, without a network,', daysLate: 12, bookedOn: 'today', booked: 0 },
  ])('from $when is booked on $bookedOn, with its second pass', async ({ daysLate, booked }) => {
    const { house, clock, me, word, due } = await learnerWithBook();
    scheduleWords(house, me.id, [word]);
    const row = (await due())[0]!;
    // One day late, the date of the row is yesterday and is kept, so the next review falls due
    // today. Twelve days late, today takes its place and the review falls due tomorrow.
    clock.pass({ days: daysLate });
    const { next_task_key: key } = granted(await reviewWord(me, row, 'unknown'));
    // The row still carries its old date. It must lead to the same day as in the first pass, or
    // the second pass would not be found open.
    granted(await reviewWord(me, { ...row, task_key: key }));
    expect(house.studyEvents.sum(me.id, 'reviews', businessDay(clock, booked))).toBe(1);
    expect(house.schedules.find(me.id, word, businessDay(clock))!.due_day).toBe(businessDay(clock, booked + 1));
  });

  it('is refused for a task that is answered, not due, of another day or of another learner', async () => {
    const { house, clock, me, learner, words } = await learnerWithBook();
    const other = learner();
    for (const { id } of [me, other])
      [-2, -1, 0, 1].forEach((days, at) => scheduleWords(house, id, [words[at]!], days));
    // The newest come first: the word due today, those one and two days overdue, then the one due
    // tomorrow.
    const [today, overdue, answered, tomorrow] = (await reviewQueue(me, { window_days: 1 })).list;
    granted(await reviewWord(me, answered!));

    // In this order: the review count in the key has gone up; the key names another learner; the
    // word was not yet due on that date; the date lies ahead; the word is due tomorrow; the entry
    // does not exist; the token is too short for the schema of the route.
    const refusals = [
      await reviewWord(me, answered!),
      await reviewWord(other, overdue!),
      await reviewWord(me, { ...today!, business_date: businessDay(clock, -1) }),
      await reviewWord(me, { ...tomorrow!, business_date: businessDay(clock, 1) }),
      await reviewWord(me, tomorrow!),
      await reviewWord(me, { ...today!, entry_id: 987_654_321 }),
      await reviewWord(me, today!, 'known', 'short'),
    ];
    expect(refusals.map(({ msg }) => msg)).toEqual([
      ...Array<string>(4).fill('learning_review_task_stale'),
      'review_not_due',
      'learning_review_entry_unavailable',
      'learning_review_params_invalid',
    ]);
    // The refused submissions leave nothing in the diary. The 1 comes from the answer that was
    // granted above.
    expect([me, other].map(({ id }) => house.studyEvents.sum(id, 'reviews'))).toEqual([1, 0]);
  });
});
