// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { openApp } from '../../testing/openApp';
import { newStudy } from '../../testing/study';

const INDEX = '/pages/review/index';

async function withLists() {
  const study = await newStudy({ words: 70 });
  const { server, learner, entryIds } = study;
  const { wrongWords, wordStates, dictionary } = server.house;
  // The first word goes in twice and the second once, but last. By time the order is thus 1, 0 and
  // by count 0, 1, so the two sortings can be told apart.
  for (const at of [0, 0, 1]) wrongWords.add(learner.id, entryIds[at]!);
  wordStates.set(learner.id, entryIds[60]!, { familiarity: 0, mark_type: 'newword' });
  // The mark `simple` is not one that isMarked accepts, and familiarity 5 just reaches the bound
  // of isMastered, so this word belongs to the mastered list alone.
  wordStates.set(learner.id, entryIds[61]!, { familiarity: 5, mark_type: 'simple' });
  const listed = () => [...study.app.root().querySelectorAll('li b')].map((word) => word.textContent);
  return { ...study, listed, words: entryIds.map((id) => dictionary.entry(id)!) };
}

it('lists error words, marked and mastered words, and opens just the word that was tapped', async () => {
  const { app, listed, words } = await withLists();
  await app.open(INDEX);
  expect(app.text()).toMatch(/错词总数 ?2 ?今日新增 ?0 ?已掌握 ?1/);
  // Error words show their kana, which toErrorWord puts in place of the headword; the marked and
  // mastered lists show headwords.
  expect(listed()).toEqual([words[1]!.kana, words[0]!.kana]);
  await app.tap('按错误次数');
  expect(listed()).toEqual([words[0]!.kana, words[1]!.kana]);
  await app.tap('标记词');
  expect(listed()).toEqual([words[60]!.headword]);
  await app.tap('已掌握');
  expect(listed()).toEqual([words[61]!.headword]);
  await app.tap(/^错词$/);
  await app.tap('错2次');
  expect(app.address()).toBe(`/pages/word/detail?word=${encodeURIComponent(words[0]!.kana)}&id=${words[0]!.id}`);
});

it('says that a word is removed only when it is, and brings it back otherwise', async () => {
  const { app, listed } = await withLists();
  await app.open(INDEX);
  const before = listed();
  app.network.fail('/wrong/book/resolve');
  await app.tap('移除');
  expect([listed(), app.phone.toasts]).toEqual([before, ['网络请求失败']]);
  // The fault hits one request, so this second tap gets through without a mend.
  await app.tap('移除');
  expect([listed(), app.phone.toasts.at(-1)]).toEqual([before.slice(1), '已移除']);
  // A fresh start loads the list again, so the removal must have been stored and not just shown.
  await app.restart(INDEX);
  expect(listed()).toEqual(before.slice(1));
  await app.tap('移除');
  expect(app.text()).toContain('暂无错词');
});

it('shows the other lists when one fails, and does not pass that one off as empty', async () => {
  const { app, listed } = await withLists();
  app.network.fail('/wrong/book/list');
  await app.open(`${INDEX}?tab=2`);
  expect(app.text()).toContain('已掌握 1 个单词');
  await app.tap(/^错词$/);
  await app.tap('重新加载');
  expect(listed()).toHaveLength(2);
});

// Spaces around the session id are trimmed, an unknown source becomes jlpt, and an id with a
// leading zero is not accepted, so that case ends at the quiz.
it.each([
  [
    'index?mode=exam&session_id=%2042%20&source=kaoyan',
    'exam/analysis?wrong=true&session_id=42&source=kaoyan&from=score',
  ],
  ['index?mode=exam&session_id=42&source=a%20b', 'exam/analysis?wrong=true&session_id=42&source=jlpt&from=score'],
  ['index?mode=exam&session_id=01', 'quiz/index'],
  ['wrong', 'wordbook/wrong'],
])('review/%s gives way to %s', async (from, to) => {
  const app = await openApp(`/pages/review/${from}`);
  await app.pass({ ms: 400 });
  expect(app.address()).toBe(`/pages/${to}`);
  // The old address must not stay in the stack, or going back would lead to it and redirect again.
  expect(app.stack.pages().filter(({ route }) => route.startsWith('pages/review'))).toEqual([]);
});
