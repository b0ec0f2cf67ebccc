import { expect, type Locator } from '@playwright/test';
import { catalogueBook } from '../../server/learning/testing';
import { answerExercise } from '../steps/exercise';
import { tap } from '../steps/tap';
import { shows, type Week } from './week';

const TRAINED_WORDS = 5;

/** The words of the book that come next, in its order. */
function nextWords({ house, tally }: Week, count: number) {
  const ids = house.workbooks.words(catalogueBook(house, 'n5')).slice(tally.learned(), tally.learned() + count);
  return ids.map((id) => house.dictionary.entry(id)!);
}

/** Led by the newcomer's guide. */
export async function chooseBook(week: Week): Promise<void> {
  const home = await week.goToTab('刷词');
  await tap(home, '我知道了', /^请选择词本/);
  await tap(week.on('wordbook/select'), '我知道了', '选择 JLPT N5 词汇');
  await tap(week.on('wordbook/index'), '确认词书');
  for (const hint of ['设置你的学习目标', '选择你的学习模式']) {
    await tap(home.getByRole('dialog').filter({ hasText: hint }), '我知道了');
  }
}

export async function setGoal(week: Week, words: number): Promise<void> {
  await tap(await week.goToTab('刷词'), '设置');
  const settings = week.on('practice/settings');
  await shows(settings, '（共 960 词）');
  // The last of the goals is one's own: "自定义", or its number once it is chosen.
  await tap(settings, /^(自定义|\d+ 词)$/);
  const dialog = week.phone.getByRole('alertdialog');
  await dialog.getByRole('textbox').fill(String(words));
  await tap(dialog, '确定');
  await tap(settings, '保存设置');
  week.tally.dailyGoal = words;
  await shows(week.on('practice/index'), `今日应背 ${words} 词`);
}

/** Reads so many cards of the classic page, and goes on from the last. */
export async function readCards(week: Week, count: number): Promise<void> {
  const cards = week.on('learn/classic');
  for (const { headword } of nextWords(week, count)) {
    await cards.getByRole('heading', { name: new RegExp(`^${headword}( |$)`) }).waitFor();
    await tap(cards, /^(下一词|完成)$/);
    week.tally.today.learned.push(headword);
  }
}

async function finishRound(week: Week): Promise<void> {
  const { dailyGoal, today } = week.tally;
  const result = week.on('learn/finish');
  await shows(result, `今日目标 ${dailyGoal} 词，已学习 ${today.learned.length} 词`);
  await tap(result, '返回首页');
}

/** The first round ever, of one group: cards, then the exercise with one mistake. */
export async function studyCards(week: Week): Promise<void> {
  await tap(await week.goToTab('刷词'), '经典模式');
  await readCards(week, week.tally.dailyGoal);
  await tap(week.on('learn/exercise'), '知道了');
  await answerExercise(week.phone, week.house, week.learnerId, { mistakes: 1 });
  await finishRound(week);
}

/** Judges group after group of a speed or review page. Answers the words as they came, of which only the first may be unknown. */
async function judgeWords(week: Week, page: Locator, { forgetsFirst = false } = {}): Promise<string[]> {
  const words: string[] = [];
  for (let group = 1; ; group += 1) {
    await shows(page, `第 ${group} 组`);
    await page.getByRole('listitem').first().waitFor();
    for (const row of await page.getByRole('listitem').all()) {
      const isForgotten = forgetsFirst && words.length === 0;
      words.push((await row.locator('[lang=ja]').first().innerText()).trim());
      await tap(row, isForgotten ? '不认识' : '认识');
      if (isForgotten) await week.leave(week.on('word/detail'));
    }
    // A forgotten word is put at the end, which may be the end of this very group.
    const unjudged = page.getByRole('listitem').filter({ hasNot: week.phone.getByRole('button', { pressed: true }) });
    if (await unjudged.isVisible()) await tap(unjudged, '认识');
    const onward = page.getByRole('button', { name: /^(完成|下一组)$/ });
    const isLast = (await onward.innerText()).trim() === '完成';
    await onward.click();
    if (isLast) return words;
  }
}

export async function studyAtSpeed(week: Week): Promise<void> {
  await tap(await week.goToTab('刷词'), '极速模式');
  const page = week.on('learn/speed');
  await tap(page, '知道了');
  const expected = nextWords(week, week.tally.dailyGoal).map(({ headword }) => headword);
  expect(await judgeWords(week, page)).toEqual(expected);
  week.tally.today.learned.push(...expected);
  await finishRound(week);
}

/** All that is due. The first word is forgotten, and known when it comes again. */
export async function review(week: Week): Promise<void> {
  const { tally } = week;
  const home = await week.goToTab('刷词');
  const waiting = home.getByRole('button', { name: /^等待复习 [1-9]/ });
  const promised = Number(/\d+/.exec(await waiting.innerText())![0]);
  await waiting.click();
  await shows(week.on('review/wait'), `列表共 ${promised} 词`);
  await tap(week.on('review/wait'), '开始复习');
  const words = await judgeWords(week, week.on('review/session'), { forgetsFirst: true });

  // When a word that was known comes again is the server's to say. New and forgotten ones come on the next day.
  const notMetAgain = tally.days
    .slice(0, -1)
    .flatMap((day, at) =>
      [...day.learned, ...day.forgotten].filter(
        (word) => !tally.days.slice(at + 1).some((later) => later.reviewed.has(word)),
      ),
    );
  expect(words).toEqual(expect.arrayContaining(notMetAgain));
  for (const word of words) tally.today.reviewed.add(word);
  tally.today.forgotten.push(words[0]!);
  expect(tally.today.reviewed.size).toBe(promised);

  await shows(week.on('review/done'), `本轮复习 ${promised} 词`);
  await tap(week.on('review/done'), '返回首页');
}

type Word = ReturnType<typeof nextWords>[number];

/** Half of today's new words, before they are learned. */
async function train(week: Week, mode: string, route: string, answer: (page: Locator, word: Word) => Promise<void>) {
  await tap(await week.goToTab('刷词'), `${mode}模式`);
  const page = week.on(route);
  await shows(page, `开始${mode} (${week.tally.dailyGoal}词)`);
  await tap(page, '减少练习词数', `开始${mode} (${TRAINED_WORDS}词)`);
  for (const [at, word] of nextWords(week, TRAINED_WORDS).entries()) {
    await shows(page, `${at + 1} / ${TRAINED_WORDS}`);
    await answer(page, word);
    await tap(page, '确认');
  }
  await shows(page, '学习记录已同步', `${TRAINED_WORDS} 正确`);
  await tap(page, '返回首页');
}

export const spell = (week: Week): Promise<void> =>
  train(week, '拼写', 'learn/training-spell', (page, { kana }) => page.getByRole('textbox').fill(kana));

export async function takeDictation(week: Week): Promise<void> {
  await train(week, '听写', 'learn/training-dictation', (page, word) =>
    page.getByRole('radio', { name: new RegExp(`^选项 .：\\s?${word.pos_list[0]!.senses[0]!.zh_gloss}$`) }).click(),
  );
  week.tally.today.dictated += TRAINED_WORDS;
}
