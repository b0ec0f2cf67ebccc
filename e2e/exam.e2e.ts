/*
 * Sits the same paper once by touch and once by mouse, then reads back from the server what was
 * stored. Both ways of dragging share one signature, so the test itself names just an element and
 * a distance. Midway the server is stopped and an answer is given without it; the comparison after
 * handing in shows whether that answer arrived once the server was back.
 */
import type { Locator, Page } from '@playwright/test';
import type { ExamSessionRecord, SessionQuestions } from '../contract/exam/session';
import { isTold } from './kit/browser';
import { expect, test } from './kit/fixtures';
import { openAt } from './kit/install';
import { enterSection, handIn, jumpToQuestion } from './steps/paper';

type Point = { x: number; y: number };
type Drag = (phone: Page, from: Point, to: Point) => Promise<void>;

/**
 * The keys are more than titles: the test compares them with 'the mouse' to choose the desktop
 * settings and the check of selected text, so a renamed key must be changed there too.
 */
const drags: Record<string, Drag> = {
  async 'a finger'(phone, from, to) {
    // Playwright's own touchscreen can only tap, so the drag is sent as raw touch events over the
    // DevTools protocol.
    const screen = await phone.context().newCDPSession(phone);
    // A share of 0 is the start and 1 the end: from x 200 to x 80, a share of 0.3 gives 164.
    const along = (share: number) => [{ x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share }];
    // Sent in one go: a swipe that a busy machine stretches is none.
    await Promise.all([
      screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: along(0) }),
      ...[0.3, 0.6, 1].map((share) =>
        screen.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: along(share) }),
      ),
      screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] }),
    ]);
  },
  async 'the mouse'({ mouse }, from, to) {
    await mouse.move(from.x, from.y);
    await mouse.down();
    await mouse.move(to.x, to.y, { steps: 3 });
    await mouse.up();
  },
};

const onDesk = { viewport: { width: 1280, height: 900 }, isMobile: false, hasTouch: false };

for (const [hand, drag] of Object.entries(drags)) {
  test(`a paper is sat with ${hand}, through a restart of the server, and then explained`, async ({
    learner,
    install,
    walk,
  }) => {
    const phone = await learner.newPhone({ reducedMotion: 'reduce', ...(hand === 'the mouse' && onDesk) });
    // Drags from the centre of the element as it stands at that moment, so a drawer that has grown
    // is still gripped correctly.
    const pull = async (element: Locator, right: number, down: number) => {
      const { x, y, width, height } = (await element.boundingBox())!;
      const from = { x: x + width / 2, y: y + height / 2 };
      await drag(phone, from, { x: from.x + right, y: from.y + down });
    };
    // Rounded, so that fractions of a pixel do not spoil the exact comparison with height + 60.
    const heightOf = async (element: Locator) => Math.round((await element.boundingBox())!.height);

    const vocab = await openAt(phone, '/pages/exam/doing-vocab?mode=full&source=jlpt&paper_id=51&section_code=vocab');
    const guide = vocab.getByRole('dialog', { name: /板块引导/ });
    await pull(guide, 120, 10);
    await expect(guide).toBeHidden();
    // The seconds are left open, since the clock is already running when the guide has gone.
    await expect(vocab.getByRole('timer')).toHaveText(/01:29:\d\d/);
    await vocab.getByRole('radio', { name: /こうこう/ }).click();
    await vocab.getByRole('button', { name: '标记' }).click();
    await vocab.getByRole('button', { name: '收藏', exact: true }).click();
    await isTold(phone, '已加入收藏夹');

    if (hand === 'the mouse') {
      // At the edge no swipe begins, but text that was selected there would be dragged by the next one.
      const { x, y } = (await vocab.locator('.scroll-content').boundingBox())!;
      await drag(phone, { x: x + 10, y: y + 40 }, { x: x + 250, y: y + 60 });
      expect(await phone.evaluate(() => String(getSelection()))).toBe('');
    }
    const drawer = vocab.getByRole('region', { name: '词汇答题选项' });
    const height = await heightOf(drawer);
    await pull(drawer.getByRole('button', { name: /上下拖动/ }), 0, -60);
    await expect.poll(() => heightOf(drawer)).toBe(height + 60);
    // Begun on an option, a swipe chooses none. One that a busy machine has stretched too long is made again.
    await expect(async () => {
      // An earlier try may have reached question 2 after its wait ran out. Swiping again from
      // there would pass it, so a swipe is made only while question 1 is shown.
      if (await drawer.getByText('第 1 题').isVisible()) await pull(drawer.getByRole('radio').first(), -120, 0);
      await expect(drawer.getByText('第 2 题')).toBeVisible({ timeout: 1000 });
    }).toPass();

    // From here until the restart an answer can be kept only on the phone.
    await walk.stopServer(install.address);
    await vocab.getByRole('radio', { name: /ようか/ }).click();
    await isTold(phone, '答案暂未保存，稍后可重试');
    await walk.startServerAgain(install.address);
    await jumpToQuestion(vocab, 35);

    const grammar = await enterSection(phone, 'doing-grammar');
    await expect(grammar.locator('.scroll-content rt').first()).toHaveText('せんしゅう');
    // Asked for before the paper is handed in, while the session still counts as ongoing; the id
    // is needed for both steps after that.
    const { session_id } = await learner.get<ExamSessionRecord>('/practice/sessionOngoing', {
      mode: 'full',
      paper_id: 51,
    });
    await handIn(grammar);

    const { list } = await learner.get<SessionQuestions>('/practice/sessionQuestions', { session_id });
    // The expected answers come from the bank, so the options tapped above, こうこう and ようか, must be
    // the right ones of questions 1 and 2.
    const [first, second] = install.house.exams.bank.require(51).questions.map(({ item }) => item.answers[0]);
    expect(list.slice(0, 2)).toMatchObject([
      { user_answer: first, is_marked: 1, is_favorited: 1 },
      { user_answer: second },
    ]);
    // The list counts from 0, so index 34 belongs to question 35.
    const question = `session_id=${session_id}&paper_id=51&question_item_id=${list[34]!.question_item_id}&question_no=35`;
    const explanation = await openAt(phone, `/pages/exam/reading-detail?mode=review&${question}`);
    await explanation.getByRole('button', { name: '显示第 3 句中文翻译' }).click();
    await expect(explanation.getByText('早上天气很好。')).toBeVisible();
  });
}
