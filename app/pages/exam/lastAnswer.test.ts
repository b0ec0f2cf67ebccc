// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { newApp, type TestApp } from '../../testing/openApp';
import { choose, chosenLetter, paperAddress, passGuide, questionsOnServer, sessionOf } from './doing/testing';

/**
 * Holds and losses below are set on this path alone, so loading the questions is not disturbed by
 * them.
 */
const SAVE = '/practice/answerSubmitV2';

/**
 * Three different answers, the way to give one and the way to read it back from the screen. The
 * other kinds of page reuse or replace these parts.
 */
const choices = { answers: ['A', 'B', 'C'], give: choose, shown: chosenLetter };
/**
 * Each text extends the one before, as if the learner typed on. After the third the round starts
 * again with the shortest.
 */
const textIn = (field: string) => ({
  answers: ['春', '春。夏。', '春。夏。秋。'],
  give: (app: TestApp, text: string) => app.fill(field, text),
  shown: (app: TestApp) => app.root().querySelector<HTMLInputElement>('textarea, input[lang]')!.value,
});
const cloze = '/pages/exam/gaokao-cloze1?mode=full&source=gaokao&paper_id=61&section_code=cloze';
const pages = {
  choice: { address: paperAddress('vocab'), ...choices },
  'choice of what was heard': {
    address: '/pages/exam/listen-main?mode=full&source=jlpt&paper_id=51&section_code=listening',
    ...choices,
    // The options of this page are tapped by number while the server keeps letters: 'B' has index
    // 1 and is tapped as '2'.
    give: (app: TestApp, letter: string) => choose(app, String('ABC'.indexOf(letter) + 1)),
    // The way back: a chosen '2' is index 1 and reads as 'B', so the screen can be compared with
    // the server.
    shown: (app: TestApp) => 'ABC'[Number(chosenLetter(app)) - 1],
  },
  'choice for a gap': { address: cloze, ...choices },
  'word for a gap': { address: `${cloze}&question=51`, ...textIn('请输入该空') },
  essay: {
    address: '/pages/exam/gaokao-essay?mode=full&source=gaokao&paper_id=61&section_code=writing',
    ...textIn('我的作文'),
  },
  translation: {
    address: '/pages/exam/kaoyan-translate?mode=full&paper_id=71&section_code=translation',
    ...textIn('你的译文'),
  },
  'choice on a card': { address: '/pages/exam/card-vocab?paper_id=51', ...choices },
};

/** What happens to the answer before the last. Nobody touches the page after that one. */
const delays: {
  what: string;
  /**
   * The part of the exchange that is held up. A row without it is answered with the network
   * offline, for both answers.
   */
  held?: 'request' | 'answer';
  loss?: 'request-lost' | 'answer-lost';
  /** Seconds between the two. */
  pause?: number;
  /**
   * The app is launched anew before the server is read.
   */
  closes?: true;
}[] = [
  { what: 'is given up, and arrives after the last one', held: 'request', pause: 31 },
  { what: 'takes long to arrive', held: 'request' },
  { what: 'is answered late', held: 'answer' },
  { what: 'is lost', held: 'request', loss: 'request-lost' },
  { what: 'arrives, and its answer is lost', held: 'answer', loss: 'answer-lost' },
  { what: 'meets no network, like the last one' },
  { what: 'meets no network, like the last one, and the app is closed', closes: true },
];

// All the delays run one after another in the same session of a page, so a leftover of one row can
// spoil the next. An exam page is then handed in as the last step.
it.each(Object.entries(pages))(
  'the last %s is on the screen, on the server and in the result, whatever happened to the one before',
  async (_what, { address, answers, give, shown }) => {
    // The recording, which no phone in memory can load.
    vi.spyOn(console, 'error').mockImplementation(() => {});
    // The card page has no guide to pass and is not handed in, so both steps are skipped for it.
    const isCard = address.includes('card');
    const app = await newApp();
    await app.launch();
    const enter = async () => {
      await app.open(address);
      if (!isCard) await passGuide(app);
      await app.pass({ seconds: 1 });
    };
    await enter();
    const session = sessionOf(app);
    // Fixed once on entry: the server's row is looked up by this number through the whole test.
    const { currentNo } = app.state<{ currentNo: number }>();
    const onServer = async () =>
      (await questionsOnServer(app, session)).find(({ question_no }) => question_no === currentNo)!.user_answer;

    // `given` runs on over the rows, so the first row gives A and B and the second C and A. Two
    // answers in a row always differ, which shows whether the earlier one has won.
    let last = '';
    let given = 0;
    const giveTwo = async (between = 1) => {
      // The pause follows the first answer; after the second no time passes here. With 31 the
      // first request has waited 31 seconds when the second answer is given.
      for (const pause of [between, 0]) {
        last = answers[given++ % answers.length]!;
        await give(app, last);
        await app.pass({ seconds: pause });
      }
    };
    for (const { what, held, loss, pause, closes } of delays) {
      // The hold must be in place before the first answer is given, or its request would slip
      // through.
      const release = held ? app.network.hold(SAVE, held) : () => {};
      if (loss) app.network.fail(SAVE, loss);
      app.network.offline = !held;
      await giveTwo(pause);
      await app.pass({ seconds: 1 });
      // What was held goes on only now, after the last answer was given, and the fault ends with
      // it. The five seconds that follow are the time the page has to catch up without a touch.
      release();
      app.network.mend();
      if (closes) await app.launch();
      await app.pass({ seconds: 5 });
      // Read before the page is entered again, so after a closed app the launch alone must have
      // brought the answer to the server.
      const kept = await onServer();
      if (closes) await enter();
      // The name of the row stands in both lists, so a failure tells which delay it was.
      expect([what, shown(app), kept]).toEqual([what, last, last]);
    }
    if (isCard) return;

    // The hand-in begins while the save is still held, and is confirmed a second after its
    // release. The last answer must be on the server all the same.
    const release = app.network.hold(SAVE, 'request');
    await giveTwo();
    await app.tap('交卷');
    release();
    await app.pass({ seconds: 1 });
    await app.tap('确认交卷');
    expect([app.address(), await onServer()]).toEqual([expect.stringContaining('/pages/exam/score'), last]);
  },
);

it('saves what was answered in a tunnel that ends just before the exam', async () => {
  const app = await newApp();
  await app.launch();
  await app.open(paperAddress('vocab'));
  await passGuide(app);
  await app.pass({ seconds: 1 });
  const session = sessionOf(app);
  const { examTimerDeadline } = app.state<{ examTimerDeadline: number }>();
  // Leaves 41 seconds until the deadline. After 37 of them the network is mended with about 4
  // left, and the 20 seconds that follow run past the end.
  app.skip({ ms: examTimerDeadline - Date.now() - 41_000 });
  // Requests hang there until they are given up.
  app.network.faultOf = (path) => (path === SAVE ? { delayMs: 90_000 } : undefined);
  await choose(app, 'A');
  await app.pass({ seconds: 37 });
  app.network.mend();
  await app.pass({ seconds: 20 });
  // The answer must have been saved, and the page must have moved on to the score by itself.
  const [first] = await questionsOnServer(app, session);
  expect([first!.user_answer, app.address()]).toEqual(['A', expect.stringContaining('/pages/exam/score')]);
});
