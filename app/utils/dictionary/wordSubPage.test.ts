// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { defineComponent } from 'vue';
import { newPhone, openPage, settle } from '../../testing/openPage';
import { openWordSubPage } from './wordSubPage';

const word = { entryId: 42, word: '食べる', entryPosId: 5 };
const address = `?word=${encodeURIComponent('食べる')}&id=42&entry_pos_id=5`;

/**
 * Has just the two pieces of state that openWordSubPage uses on a card: it reads wordData.entryId
 * and sets recordOnNextShow.
 */
const WordCard = defineComponent({
  data: () => ({ wordData: { entryId: 42 }, recordOnNextShow: false }),
  render: () => null,
});

async function openCard() {
  // The address says 7 and the state 42: the entry that a card shows counts before the one it was
  // opened with.
  const page = await openPage(newPhone(), WordCard, '/pages/word/detail?id=7');
  const open = async (target: Parameters<typeof openWordSubPage>[0]) => {
    await openWordSubPage(target, word);
    await settle();
  };
  const routes = () => page.stack.pages().map(({ route }) => route.replace('pages/word/', ''));
  return { page, open, routes };
}

it('goes back from the comments to the card of the word, and has it record', async () => {
  const { page, open, routes } = await openCard();
  await open('pronunciation');
  expect(page.address()).toBe(`/pages/word/pronunciation${address}`);
  // The page on top is no card, so the comments replace it and the stack stays at three pages.
  await open('comments');
  expect(routes()).toEqual(['pages/index/index', 'detail', 'comments']);

  await open('detail');
  expect(routes()).toEqual(['pages/index/index', 'detail']);
  expect(page.state.recordOnNextShow).toBe(true);
});

it('puts a new card in place of the comments when there is none of this word', async () => {
  const { page, open, routes } = await openCard();
  await open('comments');
  // The card below now shows another entry, so the search for 42 finds none and the comments are
  // replaced.
  page.state.wordData.entryId = 43;
  await open('detail');
  expect(page.address()).toBe(`/pages/word/detail${address}&record=1`);
  expect(routes()).toEqual(['pages/index/index', 'detail', 'detail']);
  // The new card learns from record=1 in its address that it is to record; the old one must not be
  // told.
  expect(page.state.recordOnNextShow).toBe(false);
});
