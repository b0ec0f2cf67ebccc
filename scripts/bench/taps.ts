import { expect, type Locator, type Page } from '@playwright/test';
import { pageOn, type Walk } from '../../e2e/kit/browser';
import { Install, openAt } from '../../e2e/kit/install';
import { catalogueBook } from '../../server/learning/testing';
import { median, row } from './figures';
import { timeToShow } from './timeToShow';

const ROUNDS = 5;
/** How much slower the processor of a cheap phone is. */
const SLOWDOWN = 6;
/** Until a started app has at hand what it keeps for the next taps. */
const REST_MS = 4000;

type Times = Map<string, number[]>;

/** From a tap to the drawn next page, each seen for the first time since the start, and from a typed word to its hits: on this machine, and on a cheap phone. */
export async function benchTaps(walk: Walk): Promise<void> {
  const install = await Install.start(walk);
  const learner = install.learner();
  install.house.workbooks.join(learner.id, catalogueBook(install.house, 'n5'));
  await learner.post('/study_setting/save', { guide_practice_goal: 1, guide_practice_mode: 1 });
  // As on the second day: the app lies on the phone.
  let phone = await learner.newPhone({ serviceWorkers: 'allow' });
  await openAt(phone, '/pages/index/index');
  await phone.evaluate(() => navigator.serviceWorker.ready);
  const [quick, slow]: [Times, Times] = [new Map(), new Map()];
  for (let round = 0; round < ROUNDS; round += 1) {
    for (const [rate, times] of [[1, quick] as const, [SLOWDOWN, slow] as const]) {
      phone = await startAgain(phone);
      await openAt(phone, '/pages/index/index');
      await phone.waitForTimeout(REST_MS);
      const processor = await phone.context().newCDPSession(phone);
      await processor.send('Emulation.setCPUThrottlingRate', { rate });
      await walkThrough(phone, times);
      // Else the next visit to the exams leads on to the page that was left.
      await phone.evaluate(() => localStorage.removeItem('varnelo:quiz_last_page'));
    }
  }
  console.log(`(second column: with a processor ${SLOWDOWN} times slower)`);
  for (const [name, times] of quick) {
    const onCheapPhone = median(slow.get(name)!).toFixed(0).padStart(8);
    row(name, median(times), `ms ${onCheapPhone} ms`);
  }
}

/** With a process of its own: what the last one had read of the browser's own tables, this one has to read again. */
async function startAgain(phone: Page): Promise<Page> {
  const context = phone.context();
  await phone.close();
  return context.newPage();
}

/** Playwright's own clicks look at what lies under them as they fall, which takes a slow processor its time: here that is done before. */
async function timeTap(phone: Page, button: Locator, selector: string): Promise<number> {
  await button.click({ trial: true });
  const { x, y, width, height } = (await button.boundingBox())!;
  const shown = timeToShow(phone, { selector });
  // Answered in turn: by then the page listens.
  await phone.evaluate(() => {});
  await phone.mouse.click(x + width / 2, y + height / 2);
  return shown;
}

async function walkThrough(phone: Page, times: Times): Promise<void> {
  const note = (name: string, time: number) => times.set(name, [...(times.get(name) ?? []), time]);
  const tap = async (name: string, button: Locator, route: string) => {
    note(name, await timeTap(phone, button, `[data-route="${route}"]:not([inert])`));
    // What the page still loads is not the next tap's business.
    await phone.waitForLoadState('networkidle');
  };
  const type = async (text: string, hit: string) => {
    const home = pageOn(phone, 'pages/index/index');
    const field = home.getByRole('textbox', { name: '查词' });
    await field.click({ force: true });
    await phone.waitForLoadState('networkidle');
    const shown = timeToShow(phone, { event: 'input', selector: '[data-route="pages/index/index"]', text: hit });
    const [time] = await Promise.all([shown, field.fill(text)]);
    note(`${text}: ${hit}`, time);
    await phone.goBack();
    await expect(home.getByText(hit)).toHaveCount(0);
  };
  const tab = (name: string, route: string) =>
    tap(name, phone.locator('[data-route]:not([inert]) nav').getByRole('button', { name, exact: true }), route);
  const [words, quiz, listen] = ['practice', 'quiz', 'listen'].map((area) => pageOn(phone, `pages/${area}/index`));

  await tab('刷词', 'pages/practice/index');
  await tab('刷题', 'pages/quiz/index');
  await tap('真题训练', quiz!.getByText('真题训练'), 'pages/exam/paper-list');
  await tab('跟读', 'pages/listen/index');
  await tap('场景跟读', listen!.getByText('场景跟读').first(), 'pages/listen/scene-list');
  await tab('资讯', 'pages/shop/home');
  await tab('查词', 'pages/index/index');
  await type('ねこ', '猫');
  await tab('刷词', 'pages/practice/index');
  await tap('经典模式', words!.getByText('经典模式'), 'pages/learn/classic');
}
