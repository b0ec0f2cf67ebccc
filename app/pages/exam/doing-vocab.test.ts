// @vitest-environment happy-dom
import { describe, expect, it, vi } from 'vitest';
import { withOptionsReversed } from '../../../scripts/content/papers/testPaper';
import { jlptPaperText, keyOf, listeningPaperText, testPapers } from '../../../server/exam/testExam';
import { lastToast, newApp, openApp, TestApp } from '../../testing/openApp';
import type DoingVocab from './doing-vocab.vue';
import {
  answersOnServer,
  choose,
  chosenLetter,
  jumpTo,
  paperAddress,
  passGuide,
  questionsOnServer,
  sessionOf,
  step,
  swipe,
} from './doing/testing';

const PAPER = paperAddress('vocab');
/**
 * A drill names a level and an exam type in place of a paper, and it opens without the guide, so
 * its tests call openApp and not begin.
 */
const DRILL = '/pages/exam/doing-vocab?mode=special&source=jlpt&level=N5&exam_type_id=5';

async function begin(address = PAPER): Promise<TestApp> {
  const app = await openApp(address);
  await passGuide(app);
  return app;
}

/**
 * The type is that of the vocabulary page, but the state belongs to whichever page is on top.
 * Tests also read currentNo through it after moving on to the grammar page.
 */
const page = (app: TestApp) => app.state<InstanceType<typeof DoingVocab>>();
/**
 * Gives undefined where the page has no timer, which is how the subject test tells that no clock
 * runs.
 */
const clock = (app: TestApp) => app.root().querySelector('[role="timer"]')?.textContent?.trim();

describe('a whole paper', () => {
  it('is entered through its guide, answered, marked and kept, and handed in after a question', async () => {
    const app = await openApp(PAPER);
    expect(app.text()).toContain('言語知識（文字・語彙）共 21 题 · 第 1–21 题');
    // This path first goes 15 down and then 100 to the right, and the guide stays. The next one
    // goes right by 70 and down by only 30 in a single move, and closes it.
    await swipe(app, '[aria-modal]', [100, 300], [100, 315], [200, 315]);
    expect(app.text()).toContain('板块引导');
    await swipe(app, '[aria-modal]', [100, 300], [170, 330]);
    expect(app.text()).not.toContain('板块引导');
    expect(app.root().querySelector('u')?.textContent).toBe('高校');
    page(app).reviewExamSectionGuide();
    await app.settle();
    expect(app.text()).toContain('板块引导');
    await passGuide(app);

    await choose(app, 'A');
    await choose(app, 'B');
    await app.tap('标记');
    await app.tap('收藏');
    expect(lastToast(app)).toBe('已加入收藏夹');
    // A was chosen before B, so the server must hold the later choice alone, along with the mark
    // and the favourite.
    expect((await questionsOnServer(app))[0]).toMatchObject({ user_answer: 'B', is_marked: 1, is_favorited: 1 });
    await step(app, '下一题');
    await app.tap('答题卡');
    // The card lists the 67 questions of the whole paper, although this section ends at 21.
    expect(app.controls(/题，/)).toHaveLength(67);
    expect(app.controls(/第 1 题，已答，已标记$|第 2 题，未答，当前题$/)).toHaveLength(2);

    // The id is read while the question page is still open, because the checks after the hand-in
    // need it.
    const session = sessionOf(app);
    await step(app, '交卷并查看结果');
    // The counts are those of the section: 21 questions with 1 answered leave 20, whatever the
    // card lists beyond them.
    expect(app.address()).toContain('modal-submit?total=21&answered=1&unanswered=20&');
    await app.tap('继续答题');
    await app.pass({ seconds: 4 });
    expect(clock(app)).toBe('01:29:54');
    await step(app, '交卷');
    await app.tap('确认交卷');
    expect(app.address()).toBe(`/pages/exam/score?theme=green&session_id=${session}`);
    // Asking the server itself shows that the session is closed there, not just that the phone
    // moved to the score page.
    expect((await app.learner.get('/practice/sessionOngoing', { session_id: session })).msg).toBe(
      'session_not_ongoing',
    );
  });

  it('changes the question by a swipe, but not from the edge, on a slant or out of the section', async () => {
    const app = await begin();
    const after = async (...way: [number, number][]) => {
      await swipe(app, '.scroll-content', ...way);
      await app.pass({ seconds: 1 });
      return page(app).currentNo;
    };
    // A move to the right means back, and question 1 has nothing before it.
    expect(await after([100, 0], [200, 0])).toBe(1);
    // Both this move and the next go 70 to the left. With 50 downwards it counts as a slant and is
    // ignored, with 10 it turns the page to question 2.
    expect(await after([200, 0], [130, 50])).toBe(1);
    expect(await after([200, 0], [130, 10])).toBe(2);
    // Starting at x = 20 is too near the edge. Without that rule these 180 to the right would lead
    // back to question 1.
    expect(await after([20, 0], [200, 0])).toBe(2);
    // A swipe may also begin on an option, and it turns the page from there as well.
    await swipe(app, '[role="radio"]', [100, 0], [200, 0]);
    expect(page(app).currentNo).toBe(1);
    await jumpTo(app, 21);
    await app.pass({ seconds: 1 });
    // Question 21 is the last of the section, and a swipe does not cross into the next one. That
    // takes the button.
    expect(await after([200, 0], [100, 0])).toBe(21);
  });

  it('leads on to the grammar and back, each time past the guide, and stays when it cannot', async () => {
    const app = await begin();
    await step(app, '上一题');
    await jumpTo(app, 21);
    // The fault hits one request only, so the first tap stays on the page with a toast and the
    // second, identical tap gets through.
    app.network.fail('/practice/jumpQuestion');
    await step(app, '下一题型');
    expect(lastToast(app)).toBe('下一题型加载失败，请检查网络后重试');
    await step(app, '下一题型');
    await passGuide(app);
    expect([app.address().split('?')[0], page(app).currentNo]).toEqual(['/pages/exam/doing-grammar', 22]);
    await step(app, '上一题');
    await passGuide(app);
    expect([app.address().split('?')[0], page(app).currentNo]).toEqual(['/pages/exam/doing-vocab', 21]);
    // Going to the grammar and back leaves two pages on the stack, so a section takes the place of
    // the other instead of piling up on it.
    expect(app.stack.pages()).toHaveLength(2);
  });

  describe.each(['covered', 'hidden'])('when the page is %s while it leads to another section', (how) => {
    // Holds the endpoint, starts the move, leaves the page and only then lets the reply through,
    // so that it arrives while the page is not showing. The page must remember where it was going
    // and carry on once it is shown again.
    const leaveWhile = async (app: TestApp, endpoint: string, act: () => Promise<unknown>) => {
      const release = app.network.hold(endpoint);
      await act();
      await (how === 'covered' ? app.open('/pages/kana/index') : app.setForeground(false));
      release();
      await app.pass({ seconds: 1 });
      // A reply that arrives under another page must not navigate, or it would pull the learner
      // away from what is open now.
      if (how === 'covered') expect(app.address()).toBe('/pages/kana/index');
      await (how === 'covered' ? app.pressBack() : app.setForeground(true));
      await app.pass({ seconds: 1 });
    };
    // Route, question number and stack depth together: the depth catches a move that was made
    // twice or on top of the old page.
    const place = (app: TestApp) => [app.address().split('?')[0], page(app).currentNo, app.stack.pages().length];

    it.each(['/practice/answerSubmitV2', '/practice/jumpQuestion'])(
      'goes on at its next show, held at %s',
      async (at) => {
        const app = await begin();
        await jumpTo(app, 21);
        // The first save fails, which leaves an answer unsent. Leading on has to send it again,
        // and so there is a request for the held endpoint to catch.
        app.network.fail('/practice/answerSubmitV2');
        await choose(app, 'B');
        await leaveWhile(app, at, () => app.tap('下一题型'));
        expect(place(app)).toEqual(['/pages/exam/doing-grammar', 22, 2]);
      },
    );

    it('goes on to the question of the answer card', async () => {
      const app = await begin();
      await leaveWhile(app, '/practice/jumpQuestion', () => jumpTo(app, 30));
      expect(place(app)).toEqual(['/pages/exam/doing-grammar', 30, 2]);
    });

    it('goes on to where the paper was left', async () => {
      const first = await begin();
      await jumpTo(first, 30);
      // A new TestApp on the same server and learner has nothing stored of its own, so the
      // position can only come from the server.
      const app = new TestApp(first.server, first.learner);
      await leaveWhile(app, '/practice/sessionOngoing', () => app.open(PAPER));
      expect(place(app)).toEqual(['/pages/exam/doing-grammar', 30, 2]);
    });
  });

  it.each([
    ['下一题型', 'doing-grammar'],
    ['交卷', 'modal-submit'],
    ['返回', 'index'],
  ])('says what "%s" waits for on a slow network', async (button, next) => {
    const app = await begin();
    await jumpTo(app, 21);
    const release = app.network.hold('/practice/answerSubmitV2');
    await choose(app, 'B');
    await app.tap(button);
    // The message waits a moment before it appears, so a quick reply does not make it flash. After
    // a second of waiting it is there.
    expect(app.phone.loading).toBeNull();
    await app.pass({ seconds: 1 });
    expect(app.phone.loading).toBe('正在保存…');
    release();
    await app.pass({ seconds: 1 });
    expect([app.phone.loading, app.address()]).toEqual([null, expect.stringContaining(next)]);
  });

  it('begins with its first section when the address names none', async () => {
    const app = await newApp();
    testPapers(app.server, [listeningPaperText(801)]);
    // Emptying the parameter makes the page look up the paper's first section, which in this paper
    // is listening, and go to that page instead.
    await app.open(paperAddress('vocab', 'full', 801).replace('section_code=vocab', ''));
    expect(app.address()).toContain('/pages/exam/listen-main?');
  });

  it('asks to hand in after its last question', async () => {
    const app = await newApp();
    // Cutting the text at "# reading" drops everything from there on, and the stated total is
    // lowered with it from 39 to 24.
    testPapers(app.server, [jlptPaperText(800).split('# reading')[0]!.replace('total: 39', 'total: 24')]);
    await app.open(paperAddress('vocab', 'full', 800));
    await passGuide(app);
    await jumpTo(app, 12);
    await app.tap('下一题');
    expect(app.address()).toContain('modal-submit');
  });

  it('goes on in the section where it was left, on another phone with a wrong clock too', async () => {
    const first = await begin();
    await jumpTo(first, 30);
    await passGuide(first);
    await choose(first, 'C');
    first.skip({ minutes: 70 });
    // The server's clock is set back by an hour after 70 minutes, so by its count 10 have passed.
    // Of the 90 minutes 80 remain, which is the 01:20:00 expected on the second phone: the time
    // left follows the server.
    first.server.clock.pass({ hours: -1 });

    const second = await openApp(PAPER, { server: first.server, learner: first.learner });
    expect(second.address()).toContain('doing-grammar');
    expect([page(second).currentNo, chosenLetter(second), clock(second)]).toEqual([30, 'C', '01:20:00']);
  });

  it('begins no drill before the answers of the last one have arrived', async () => {
    // The failed opening logs an error, which is expected here and would only clutter the test
    // output.
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const app = await openApp(DRILL);
    const first = sessionOf(app);
    app.network.offline = true;
    await choose(app, 'A');
    await app.launch();
    app.network.mend();
    // The network is back, but the first attempt to send the old answer fails. The drill then
    // refuses to open, and it takes the retry to deliver the answer and begin a new session.
    app.network.fail('/practice/answerSubmitV2');
    await app.open(DRILL);
    expect(app.text()).toContain('题目暂时无法显示');
    await app.tap('重试');
    expect(sessionOf(app)).not.toBe(first);
    // The answer has to arrive in the session it was given in, not in the one that was begun just
    // now.
    expect((await questionsOnServer(app, first))[0]!.user_answer).toBe('A');
    expect(app.phone.toasts.join()).not.toContain('未计入');
  });

  it('begins a drill on a network that takes its time with the answers of the last one', async () => {
    const app = await openApp(DRILL);
    const first = sessionOf(app);
    app.network.offline = true;
    await choose(app, 'A');
    await app.launch();
    app.network.mend();
    // Every request takes 6 seconds from here on, so opening is slow without failing.
    app.network.faultOf = () => ({ delayMs: 6000 });
    // Not awaited, because the replies arrive only as the test lets time pass in the next step.
    void app.open(DRILL);
    await app.pass({ seconds: 60 });
    expect(app.controls(/^A/)).toHaveLength(1);
    expect(sessionOf(app)).not.toBe(first);
  });

  it.each(['', 'closed'])(
    'leads on by itself when its time ran out without a network, or tells of it later (%s)',
    async (closed) => {
      const app = await begin();
      app.network.offline = true;
      await choose(app, 'A');
      // One minute more than the 90 the paper allows. The answer was chosen in time but is still
      // on the phone when the time runs out.
      app.skip({ minutes: 91 });
      await app.pass({ seconds: 20 });
      expect(app.address()).toBe(PAPER);
      app.network.mend();
      if (closed) await app.launch();
      await app.pass({ seconds: 10 });
      // After a new launch no exam page is open to lead on from, so a toast reports the one answer
      // that came too late. With the page still open it goes on to the score.
      if (closed) expect(app.phone.toasts).toContain('考试时间已到，1 题答案未计入');
      else expect(app.address()).toContain('/pages/exam/score');
    },
  );

  it('hands itself in at its deadline, as soon as there is a network, and not from a page that was left', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const app = await begin();
    app.skip({ minutes: 91 });
    // Chosen after the deadline, so it is turned down at once and not kept for later sending.
    await choose(app, 'A');
    expect(lastToast(app)).toBe('考试时间已到，答案未计入');
    app.network.fail('/practice/submit');
    await app.pass({ seconds: 3 });
    expect(app.phone.toasts).toContain('考试时间到，自动交卷');
    expect(lastToast(app)).toBe('交卷失败，请检查网络后重试');
    // The failed hand-in leaves the learner on the page with the clock at zero. 返回 does not lead
    // away either, and handing in by the button still works.
    await app.tap('返回');
    await app.pass({ seconds: 3 });
    expect([app.address(), clock(app)]).toEqual([PAPER, '00:00:00']);
    await step(app, '交卷');
    expect(app.address()).toContain('/pages/exam/score');

    await app.restart(PAPER);
    app.skip({ minutes: 91 });
    await app.pass({ seconds: 1 });
    // The hand-in follows the end of the time after a short delay. Going back within that delay
    // has to cancel it, or the score page would open over the index two seconds later.
    await app.pressBack();
    await app.pass({ seconds: 2 });
    expect(app.address()).toBe('/pages/index/index');
  });

  it('blames no network when it goes on in a paper that was handed in on another phone', async () => {
    const app = await begin();
    await jumpTo(app, 21);
    // The learner's own caller submits the session directly, so this page knows nothing of it
    // until its next request is refused. The message must then name the ended exam, not the
    // network.
    await app.learner.post('/practice/submit', { session_id: sessionOf(app) });
    await step(app, '下一题');
    expect(lastToast(app)).toBe('考试已结束，点「交卷」查看成绩');
  });

  it.each(['covered', 'hidden'])('is handed in at the next show when the page is %s as the time ends', async (how) => {
    const app = await begin();
    app.skip({ minutes: 91 });
    await app.pass({ seconds: 1 });
    expect(lastToast(app)).toBe('考试时间到，自动交卷');
    await (how === 'covered' ? app.open('/pages/kana/index') : app.setForeground(false));
    // The delay before the hand-in runs out while the page is not showing, so it has to be made up
    // for at the next show.
    await app.pass({ seconds: 3 });
    await (how === 'covered' ? app.pressBack() : app.setForeground(true));
    await app.pass({ seconds: 2 });
    expect(app.address()).toContain('/pages/exam/score');
  });

  it('puts a favourite back that was refused, also when another question is on screen by then', async () => {
    const app = await begin();
    app.network.fail('/practice/favoriteAdd', 'answer-lost');
    const release = app.network.hold('/practice/favoriteAdd');
    await app.tap('收藏');
    // The button changes before the server has replied, which is why a refusal has to undo it.
    expect(app.controls('收藏')[0]!.getAttribute('aria-pressed')).toBe('true');
    await app.tap('下一题');
    release();
    await app.settle();
    // Looks up question 1 by its number, since question 2 is on screen by now. Undoing the
    // favourite on the current question would change the wrong one.
    expect([lastToast(app), page(app).questionsByNo[1]!.is_favorited]).toEqual(['收藏操作失败，请重试', 0]);
  });
});

describe('without a network', () => {
  it('keeps answers and position over a reload, holds the learner, and sends the newest of each once', async () => {
    const app = await begin();
    app.network.offline = true;
    await choose(app, 'A');
    await choose(app, 'B');
    expect([chosenLetter(app), lastToast(app)]).toEqual(['B', '答案暂未保存，稍后可重试']);
    await step(app, '下一题');
    await choose(app, 'D');
    await app.pressBack();
    // Neither going back nor handing in leaves the page while answers cannot be sent.
    await app.tap('交卷');
    expect([app.address(), lastToast(app)]).toEqual([PAPER, '答案暂未保存，请检查网络后重试']);

    app.network.mend();
    // The save during the restart fails as well, so B and D can only come from the phone's
    // storage: the server still has no answers when the page shows D.
    app.network.fail('/practice/answerSubmitV2');
    await app.restart(PAPER);
    expect([page(app).currentNo, chosenLetter(app), await answersOnServer(app)]).toEqual([2, 'D', []]);
    const session = sessionOf(app);
    const asked = app.phone.requests.length;
    await app.pressBack();
    // Two requests for three choices: A was replaced by B before it could be sent, so each
    // question sends only its newest answer.
    expect(app.phone.requests.slice(asked).filter(({ path }) => path.endsWith('answerSubmitV2'))).toHaveLength(2);
    expect((await questionsOnServer(app, session)).slice(0, 2)).toMatchObject([
      { user_answer: 'B' },
      { user_answer: 'D' },
    ]);
    expect(app.address()).toBe('/pages/index/index');
  });

  it('shows an answer that is sent while an older list of the answers is still on its way', async () => {
    const app = await begin();
    const save = '/practice/answerSubmitV2';
    // Two faults, one for the save at the choice and one for the next attempt, so that A is still
    // unsent when the page comes back.
    app.network.fail(save, 'request-lost', 2);
    await choose(app, 'A');
    await app.setForeground(false);
    // The list asked for on return arrives only after A has been sent. If it simply replaced the
    // page's answers, question 1 would look unanswered again.
    const release = app.network.hold('/practice/sessionQuestions');
    await app.setForeground(true);
    await step(app, '下一题');
    await choose(app, 'B');
    release();
    await app.settle();
    await jumpTo(app, 1);
    expect([chosenLetter(app), await answersOnServer(app)]).toEqual(['A', ['1A', '2B']]);
  });

  it.each(['', 'closed'])('says that a later answer of another phone counts, and shows it (%s)', async (closed) => {
    const app = await newApp();
    await app.launch();
    await app.open(PAPER);
    await passGuide(app);
    const { sessions } = app.server.house;
    const phone = app.server.caller(sessions.begin(app.learner.id, { type: 'mobile', device: 'Test', ip: '' }));
    const { question_item_id } = page(app).question!;
    app.network.offline = true;
    await choose(app, 'A');
    // The minute in between makes the other phone's B clearly later than this phone's A, though A
    // reaches the server last. The time of choosing decides, not the order of arrival.
    await app.pass({ minutes: 1 });
    await phone.post('/practice/answerSubmitV2', { session_id: sessionOf(app), question_item_id, user_answer: 'B' });
    app.network.mend();
    if (closed) await app.launch();
    await app.pass({ seconds: 5 });
    expect(app.phone.toasts).toContain('已保留你在另一台设备上更新的答案');
    if (closed) await app.open(PAPER);
    if (closed) await passGuide(app);
    expect([chosenLetter(app), await answersOnServer(app)]).toEqual(['B', ['1B']]);
  });

  it('loses nothing when the storage is full as well', async () => {
    const app = await begin();
    // With neither storage nor network the answer lives in memory alone, and it must still go out
    // once the network is back.
    app.phone.storageFull = app.network.offline = true;
    await choose(app, 'B');
    await step(app, '下一题');
    app.network.mend();
    await choose(app, 'C');
    expect(await answersOnServer(app)).toEqual(['1B', '2C']);
  });

  it('offers to try again, and can be left without moving the session', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const app = await begin();
    await jumpTo(app, 9);
    // The address asks for question 1 while the session stands at 9. Opening it offline and
    // leaving again must not carry that 1 to the server, so the retry shows 9.
    const resumed = `${PAPER}&session_id=${sessionOf(app)}&question=1`;
    app.network.offline = true;
    await app.restart(resumed);
    expect(app.text()).toContain('题目加载失败，请检查网络后重试');
    await app.pressBack();
    expect(app.address()).toBe('/pages/index/index');
    await app.open(resumed);
    app.network.mend();
    await app.tap('重试');
    expect(page(app).currentNo).toBe(9);
  });
});

it('says that a session which is not the learner’s cannot be continued', async () => {
  const owner = await begin();
  // Only the server is shared, so this app signs in as a different learner and asks for a session
  // it does not own.
  const app = await openApp(`${PAPER}&session_id=${sessionOf(owner)}`, { server: owner.server });
  expect(app.text()).toContain('无法继续该记录');
  await app.tap('确定');
  expect(app.address()).toBe('/pages/index/index');
});

describe('a correction of the paper', () => {
  const text = jlptPaperText(800);
  // Takes out one question, from its "? name" to the end of the line that holds its "=", and
  // lowers the total by the 2 that go with it.
  const without = (name: string) =>
    text.replace(new RegExp(`\\? ${name} [^=]*=.*\\n`), '').replace('total: 39', 'total: 37');

  // Leaves the learner on question 2 with B chosen but unsent, because the first save fails. Each
  // test then offers a changed paper, so it meets an answer that is still on the phone.
  async function atSecondQuestion() {
    const app = await newApp();
    const papers = testPapers(app.server, [text]);
    await app.open(paperAddress('vocab', 'full', 800));
    await passGuide(app);
    await step(app, '下一题');
    app.network.fail('/practice/answerSubmitV2');
    await choose(app, 'B');
    return { app, ...papers };
  }

  it('reaches the page, and the answer and the learner stay with their question', async () => {
    const { app, offer } = await atSecondQuestion();
    // Offering the same text again must change nothing on screen, least of all bring back the
    // guide.
    offer([text]);
    await app.pass({ seconds: 10 });
    expect(app.text()).not.toContain('板块引导');

    offer([without('v1').replace('800のv2', '直した')]);
    await app.pass({ seconds: 5 });
    expect(lastToast(app)).toBe('题目已更新，正在同步最新内容');
    expect(app.text()).toContain('直した');
    // With v1 gone, the old question 2 is number 1. Both the position and the unsent B follow the
    // question and not its number, so the server gets 1B.
    expect([page(app).currentNo, chosenLetter(app), await answersOnServer(app)]).toEqual([1, 'B', ['1B']]);
  });

  it('may put the options in another order: the learner keeps the chosen one, also before it is sent', async () => {
    const { app, offer } = await atSecondQuestion();
    app.network.fail('/practice/answerSubmitV2');
    await choose(app, 'C');
    offer([text], withOptionsReversed);
    await app.pass({ seconds: 5 });
    // C is the last of three options and comes first once they are reversed, so it must be shown
    // and sent as A. Sending the old letter would pick another option.
    expect([chosenLetter(app), await answersOnServer(app)]).toEqual(['A', ['2A']]);
  });

  it('puts the answer to a removed question aside', async () => {
    const { app, offer } = await atSecondQuestion();
    offer([without('v2')]);
    await app.pass({ seconds: 5 });
    // The removed question was the one on screen, so the page moves on to v3, and the server
    // receives no answer for a question it no longer has.
    expect([lastToast(app), await answersOnServer(app)]).toEqual(['题目已移除，原答案已保留但不计分', []]);
    expect(app.text()).toContain('800のv3');
  });

  it('waits under its cover, which swallows the way back, and then for the answers to be sent', async () => {
    const { app, offer } = await atSecondQuestion();
    offer([without('v1')]);
    const release = app.network.hold('/practice/sessionQuestions');
    await app.pass({ seconds: 5 });
    await app.pressBack();
    expect(app.text()).toContain('正在同步最新题目');
    // The save fails once more, so the new questions cannot be taken over yet. The learner stays
    // on 2 until the answer is sent, and then the same question becomes 1.
    app.network.fail('/practice/answerSubmitV2');
    release();
    await app.settle();
    expect([lastToast(app), page(app).currentNo]).toEqual(['题目已更新，答案同步后将自动刷新', 2]);
    await app.pass({ seconds: 5 });
    expect(page(app).currentNo).toBe(1);
  });

  it('that withdraws it is told once', async () => {
    const { app, offer } = await atSecondQuestion();
    offer([]);
    // The other tests notice a change within 5 seconds. These 15 leave time for several looks, of
    // which only the first may raise the toast.
    await app.pass({ seconds: 15 });
    expect(app.phone.toasts.filter((toast) => toast === '试卷内容暂不可用，请返回试卷页查看')).toHaveLength(1);
  });
});

describe('one subject', () => {
  it('has no clock, and is handed in with the server’s count', async () => {
    const app = await begin(paperAddress('vocab', 'subject'));
    expect([app.text().includes('文字词汇 · 科目练习'), clock(app)]).toEqual([true, undefined]);
    await jumpTo(app, 21);
    await choose(app, 'A');
    // The count comes from the server, so without its list the page does not ask for confirmation
    // with a guess of its own. The second try gets the 1 of 21.
    app.network.fail('/practice/sessionQuestions');
    await step(app, '交卷');
    expect(lastToast(app)).toBe('暂时无法核对本科目作答情况，请检查网络后重试');
    await step(app, '交卷');
    expect(app.address()).toContain('total=21&answered=1&');
    await app.tap('确认交卷');
    expect(app.address()).toMatch(
      /score\?theme=green&mode=subject&paper_id=51&source=jlpt&section_code=vocab&section_name=/,
    );
  });

  it('sends an answer that had met no network before its question is explained', async () => {
    const app = await begin(paperAddress('vocab', 'subject'));
    app.network.offline = true;
    await choose(app, 'A');
    app.network.offline = false;
    await step(app, '题目详解');
    expect(app.text()).toContain('正确答案：');
  });

  it('reveals the key of an answered question until the answer changes', async () => {
    const app = await begin(paperAddress('vocab', 'subject'));
    await page(app).revealSubjectAnswer();
    // Nothing is revealed for a question that has no answer yet.
    expect(page(app).subjectAnswerRevealed).toBe(false);
    await choose(app, 'A');
    await page(app).revealSubjectAnswer();
    expect(page(app)).toMatchObject({
      subjectAnswerText: keyOf(app.server, 51, 'koukou'),
      subjectAnswerAnalysis: expect.stringContaining('こうこう'),
    });
    await choose(app, 'C');
    expect(page(app).subjectAnswerText).toBe('');

    // The faked reply belongs to the answer A, while C is chosen by now. A key that does not match
    // the current answer must be refused, not shown.
    app.phone.answer('/practice/subjectVocabAnswer', { ...page(app).question, correct_answer: 'B', user_answer: 'A' });
    await page(app).revealSubjectAnswer();
    expect(lastToast(app)).toBe('答案暂时无法加载，请重试');
  });
});

describe('a drill', () => {
  it('explains a question once its answer is sent, and leads to its own result', async () => {
    const app = await openApp(DRILL);
    expect(app.text()).not.toContain('板块引导');
    app.network.offline = true;
    await choose(app, 'A');
    await step(app, '题目详解');
    // The explanation contains the key, so it stays shut until the server has the answer.
    expect([app.address(), lastToast(app)]).toEqual([DRILL, '答案暂未保存，请检查网络后重试']);
    app.network.mend();
    await step(app, '题目详解');
    expect(app.text()).toContain('正确答案：');
    await app.pressBack();
    await step(app, '交卷');
    await app.tap('确认交卷');
    expect(decodeURIComponent(app.address())).toContain(
      'special-result?source=jlpt&title=文字词汇专项练习&session_id=',
    );
  });

  it('ends when it is left: its errors are in the book at once', async () => {
    const app = await openApp('/pages/quiz/index');
    await app.open(DRILL);
    const { question_item_id } = page(app).question!;
    // Reads the key from the server's bank to choose a wrong option on purpose, which gives the 0%
    // and the one error expected below.
    const right = app.server.house.exams.bank.question(question_item_id)!.item.answers[0];
    await choose(app, right === 'A' ? 'B' : 'A');
    await app.tap('返回');
    await app.open('/pages/quiz/history');
    expect(app.text()).toMatch(/专项训练0%/);
    await app.open('/pages/exam/error-stats');
    expect(app.text()).toMatch(/N5 文字词汇.*共 1 道错题/);
  });

  it('plays the recording of a listening question on for the next one that shares it, and tells of mark-up that is broken', async () => {
    const app = await newApp();
    // The first two questions share one recording. The third has ruby without a reading and null
    // in place of its illustrations, to set off both warnings at the end.
    const heard = { question_no: 1, question_item_id: 1, section_code: 'listening', audio_url: '/a.mp3' };
    const broken = {
      question_no: 3,
      question_item_id: 3,
      stem: '漢',
      stem_html: '<ruby>漢</ruby>',
      illustrations: null,
    };
    app.phone.answer('/practice/sessionQuestions', {
      list: [heard, { ...heard, question_no: 2, question_item_id: 2 }, broken],
    });
    await app.open(DRILL);
    await app.tap('1x');
    await app.tap('播放');
    const playing = { src: '/a.mp3', playbackRate: 1.25, paused: false };
    expect(app.phone.sounds).toMatchObject([playing]);
    await step(app, '下一题');
    // Still a single sound, playing at the chosen speed: moving to a question with the same
    // recording must neither stop it nor start a second one.
    expect(app.phone.sounds).toMatchObject([playing]);
    await app.setForeground(false);
    expect(app.phone.sounds.at(-1)!.paused).toBe(true);
    await app.setForeground(true);
    await app.tap('下一题');
    expect(app.text()).toMatch(/原卷注音或表格格式未通过校验.*题目配图信息异常/);
  });
});

it('takes feedback on a question, and keeps the text when that fails', async () => {
  const app = await begin();
  await step(app, '反馈');
  await app.tap('提交反馈');
  expect(lastToast(app)).toBe('请填写反馈内容');
  await app.fill('第12题', ' 第1题 ');
  await app.fill('有什么问题', '选项重复');
  app.network.fail('/feedback/question');
  await app.tap('提交反馈');
  expect(lastToast(app)).toBe('提交失败，请稍后再试');
  // Nothing is typed again before this tap, so its success shows that the form kept its text
  // through the failure.
  await app.tap('提交反馈');
  expect(lastToast(app)).toBe('反馈已提交，我们将尽快处理您的问题');
  expect(JSON.parse(app.phone.requests.at(-1)!.body!)).toEqual({
    content: '选项重复',
    paper_id: 51,
    question_no: '第1题',
  });
});
