/*
 * Checks what the quest routes tell a learner about a book cut into stages. The fixture marks
 * words as learned straight through the house, and the tests then ask the routes, moving the clock
 * for the streak.
 */
import { describe, expect, it } from 'vitest';
import type { QuestQuestion } from '../../contract/quest';
import { catalogueBook, ownBook, restartBook } from '../learning/testing';
import { testServer } from '../testing';

async function threeStages() {
  const server = await testServer({ shipped: true });
  const { house } = server;
  const player = server.learner();
  // The first 40 words fill two stages, and the last five make the third.
  const words = house.workbooks.words(catalogueBook(house, 'n5')).slice(0, 45);
  const book = house.workbooks.join(player.id, ownBook(house, player.id, words));
  const learn = (from: number, to: number) => {
    const state = { familiarity: 1, mark_type: '' } as const;
    for (const entryId of words.slice(from, to))
      house.learnedWords.learn(player.id, book, { entryId, state, flawless: true });
  };
  return { ...server, player, words, learn, query: { workbook_id: book.id } };
}

describe('quests', () => {
  it('count the unbroken run of cleared stages, until the book is restarted', async () => {
    const { house, clock, player, learn, query } = await threeStages();
    const status = async () => (await player.get('/workbook/challengeSessionStatus', query)).data;
    // Word 0 is left open, so the first stage isn't cleared, and the full second one doesn't count
    // without it.
    learn(1, 40);
    expect(await status()).toEqual({
      stage_total: 3,
      stage_cleared: 0,
      stage_current: 1,
      star_count: 0,
      streak_days: 1,
    });
    clock.pass({ days: 1 });
    learn(0, 1);
    // Nothing is learned on this third day, yet the streak stays at 2: a day still running doesn't
    // break it.
    clock.pass({ days: 1 });
    expect(await status()).toMatchObject({ stage_cleared: 2, stage_current: 3, star_count: 2, streak_days: 2 });
    restartBook(house, player.id, query.workbook_id);
    expect(await status()).toMatchObject({ stage_cleared: 0, streak_days: 0 });
  });

  it("ask the words of a stage that exists, in a book that is the learner's to see", async () => {
    const { house, learner, player, words, query } = await threeStages();
    const asked = async (stage_no: number) =>
      (await player.get<{ questions: QuestQuestion[] }>('/workbook/questQuestions', { ...query, stage_no })).data
        .questions;
    // Both sides are sorted, so the order of the questions doesn't matter; joining the headword
    // and the right option shows that `correct_index` points at the gloss.
    expect((await asked(3)).map(({ word, options, correct_index }) => word + options[correct_index]).sort()).toEqual(
      words
        .slice(40)
        .map((id) => house.wordBank.word(id)!)
        .map(({ headword, gloss }) => headword + gloss)
        .sort(),
    );
    // The short last stage was asked in full; the first gives six questions, and a stage past the
    // end gives none.
    expect([(await asked(1)).length, await asked(4)]).toEqual([6, []]);
    expect((await learner().get('/workbook/challengeSessionStatus', query)).msg).toBe('workbook_not_found');
  });
});
