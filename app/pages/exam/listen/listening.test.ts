// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { finishExam, listeningPaperText, sitExam, testPapers } from '../../../../server/exam/testExam';
import { newApp, openApp, type TestApp } from '../../../testing/openApp';
import {
  answersOnServer,
  choose,
  chosenLetter,
  jumpTo,
  passGuide,
  questionsOnServer,
  sessionOf,
  step,
} from '../doing/testing';

/** The shipped N5 paper is heard from 44 to 67; in the made-up one, 10 and 11 share a recording. */
const address = (mode: string, paperId = 51) =>
  `/pages/exam/listen-main?mode=${mode}&source=jlpt&paper_id=${paperId}&section_code=listening`;

/**
 * The made-up paper 901 has to be on the server before the page is opened. A drill has no guide to
 * confirm, so addresses with `special` skip that step.
 */
async function enter(at: string): Promise<TestApp> {
  const app = await newApp();
  testPapers(app.server, [listeningPaperText(901)]);
  await app.open(at);
  if (!at.includes('special')) await passGuide(app);
  await app.pass({ seconds: 1 });
  return app;
}

/**
 * The phone keeps paused and destroyed sounds in its list too, so the list itself tells how many
 * were made and this tells which are heard.
 */
const sounding = (app: TestApp) => app.phone.sounds.filter(({ paused, destroyed }) => !paused && !destroyed);

/** The newest sound has loaded, and plays at this time or where it was wound to. */
async function hear(app: TestApp, seconds?: number): Promise<void> {
  // Stands in for the phone's player, which loads nothing here: the page learns of its sound only
  // through these events.
  const sound = app.phone.sounds.at(-1)!;
  sound.duration = 90;
  for (const event of ['canplay', 'seeked', 'play'] as const) sound.fire(event);
  // Without a time given, the sound stays where the page has wound it, and the page is told of
  // that position.
  sound.currentTime = seconds ?? sound.currentTime;
  sound.fire('timeupdate');
  await app.settle();
}

describe('a whole paper', () => {
  it('is heard once its guide is confirmed, and holds the learner in the section until the recording ends', async () => {
    const app = await openApp(address('full'));
    // One sound is already made while the guide is open, but it must not be heard yet.
    expect([sounding(app), app.phone.sounds.length]).toEqual([[], 1]);
    await passGuide(app);
    await hear(app, 3);
    expect(app.text()).toMatch(/音频播放中.*00:03.*問題1\s+44番（四択一）/s);

    await step(app, '上一题');
    await jumpTo(app, 1);
    // Both ways out of the section, a step back and a jump to question 1, are refused with the
    // same message.
    expect(app.phone.toasts).toEqual(Array(2).fill('音频播放中，播完后可切换题型'));
    sounding(app)[0]!.fire('ended');
    // A tap on the control after the end must not start the recording again. Question 1 can then
    // be reached.
    await app.tap(/音频已播放完毕|音频播放中/);
    expect(sounding(app)).toEqual([]);
    await app.tap(/第 1 题，/);
    expect(app.address()).toContain('doing-vocab');
  });

  it('goes on where it was after the background, another question and a reload, but not on another phone', async () => {
    const app = await enter(address('full'));
    await hear(app, 12);
    await app.setForeground(false);
    expect(sounding(app)).toEqual([]);
    await app.setForeground(true);
    // Coming back from the background continues at the current time of the sound. After another
    // question or a reload, the tests below look at the start time of the sound instead.
    expect(sounding(app)).toMatchObject([{ currentTime: 12 }]);

    await choose(app, '2');
    await step(app, '下一题');
    // The next question gets a position of its own; its 7 seconds must not replace the 12 of the
    // question before.
    await hear(app, 7);
    await step(app, '上一题');
    expect(sounding(app)).toMatchObject([{ startTime: 12 }]);
    await hear(app, 20);
    await app.restart(address('full'));
    await passGuide(app);
    expect(sounding(app)).toMatchObject([{ startTime: 20 }]);

    // The second phone has the learner's answer '2' but starts at 0: answers come from the server,
    // while the position stays on the phone where it was heard.
    const second = await openApp(address('full'), app);
    await passGuide(second);
    expect([sounding(second), chosenLetter(second)]).toMatchObject([[{ startTime: 0 }], '2']);
  });

  it('frees the learner when a recording fails, and plays it on a tap', async () => {
    const app = await enter(address('full'));
    // A failed recording must not hold the learner in the section as a playing one does.
    sounding(app)[0]!.fire('error', { errCode: 10003, errMsg: 'audio:fail' });
    await app.settle();
    expect(app.text()).not.toContain('播放中');
    await app.tap(/音频播放失败.*（点击重试播放）/);
    expect(sounding(app)).toHaveLength(1);
    // Leaving the page must also silence the sound that the retry has started.
    await app.pressBack();
    expect([app.address(), sounding(app)]).toEqual(['/pages/exam/paper-detail?source=jlpt&paper_id=51', []]);
  });

  it('keeps a shared recording playing, locks the explanation, and is handed in while it plays', async () => {
    const app = await enter(address('full', 901));
    await jumpTo(app, 10);
    await hear(app, 5);
    const [shared] = sounding(app);
    await app.tap(/共用音频.*第 11 题/);
    // Compares the very same object: moving to the other question of the pair must neither stop
    // the recording nor make a new sound.
    expect(sounding(app)[0]).toBe(shared);

    await step(app, '题目详解');
    // While the paper is not handed in, its explanation page offers the hand-in and keeps the
    // transcript back. Opening it also silences the recording.
    expect([sounding(app), app.text()]).toEqual([[], expect.stringContaining('交卷')]);
    expect(app.text()).not.toContain('せりふ');
    await app.pressBack();
    await app.pass({ seconds: 1 });
    await app.tap('交卷');
    expect([sounding(app), app.address()]).toEqual([[], expect.stringMatching(/modal-submit\?total=11&answered=0/)]);
  });

  it('leaves no record of itself once it is handed in, nor when it was left and the next one is begun', async () => {
    const app = await enter(address('full', 901));
    const records = () => app.storage.keys().filter((key) => key.startsWith('exam_'));
    await hear(app, 5);
    await app.setForeground(false);
    await app.setForeground(true);
    // A running session leaves two records, its deadline and its audio position, both ending in
    // the session's id. Sorted by name, the deadline comes first.
    expect(records().sort()).toEqual([`exam_deadline_${sessionOf(app)}`, `exam_listening_audio_v1_${sessionOf(app)}`]);
    await app.tap('交卷');
    await app.tap('确认交卷');
    await app.pass({ seconds: 2 });
    // Handing in must remove both records.
    expect([app.address(), records()]).toEqual([expect.stringContaining('/pages/exam/score'), []]);

    await app.restart(address('full', 901));
    await passGuide(app);
    await hear(app, 5);
    await app.setForeground(false);
    const left = sessionOf(app);
    // After two days the learner logs in again, and opening the same paper begins another session.
    app.skip({ days: 2 });
    app.logIn(app.learner);
    await app.restart(address('full', 901));
    await passGuide(app);
    // Makes sure that the new session has written records; otherwise the next check would pass on
    // an empty list.
    expect(records().length).toBeGreaterThan(0);
    expect(records().filter((key) => key.endsWith(`_${left}`))).toEqual([]);
  });

  it.each(['left', 'hidden'])(
    'starts no sound and saves no position by a load that ends once it is %s',
    async (how) => {
      const app = await newApp();
      // Keeps the questions back until the page has been left or hidden, so the load ends when
      // nobody is looking.
      const release = app.network.hold('/practice/sessionQuestions');
      await app.open(address('full'));
      await (how === 'left' ? app.stack.redirect('/pages/kana/index') : app.setForeground(false));
      release();
      await app.pass({ seconds: 1 });
      // A late load must neither play a sound nor send the position to the server.
      expect([sounding(app), app.phone.asked('/practice/jumpQuestion')]).toEqual([[], []]);
    },
  );
});

describe('a subject', () => {
  it('keeps a choice that was made while the questions were reloaded, and takes in those of another phone', async () => {
    const app = await enter(address('subject', 901));
    await choose(app, '1');
    await step(app, '下一题');
    // The step back reloads the questions, and the hold keeps that reload waiting while the
    // learner chooses and marks. Its older data arrives last and must not undo either.
    const release = app.network.hold('/practice/sessionQuestions');
    await step(app, '上一题');
    await choose(app, '3');
    await app.tap('收藏');
    release();
    await app.settle();
    expect([chosenLetter(app), app.controls('收藏')[0]!.getAttribute('aria-pressed')]).toEqual(['3', 'true']);

    // The same learner answers this section elsewhere. The second answer is D, so question 2 shows
    // option 4 here after the step.
    const elsewhere = await sitExam(app.learner, { mode: 'subject', paper_id: 901, section_code: 'listening' });
    await elsewhere.answerInOrder(['C', 'D']);
    await step(app, '下一题');
    expect(chosenLetter(app)).toBe('4');
  });

  it('shows after a reload what was chosen without a network, and sends it later', async () => {
    const app = await enter(address('subject', 901));
    app.network.fail('/practice/answerSubmitV2', 'request-lost', 99);
    await choose(app, '2');
    await app.restart(address('subject', 901));
    await passGuide(app);
    // The server has no answer yet, so the '2' on the screen can only have been kept on the phone.
    expect([chosenLetter(app), await answersOnServer(app)]).toEqual(['2', []]);
    app.network.mend();
    await app.pass({ seconds: 1 });
    await step(app, '下一题');
    // Question 1 with letter B, which is option 2 on the page.
    expect(await answersOnServer(app)).toEqual(['1B']);
  });

  it('winds its recording, and falls silent for the study of its sentences', async () => {
    const app = await enter(`${address('subject', 901)}&question_no=10`);
    expect(app.text()).toContain('共用音频 · 2 道题');
    await app.tap('播放本段音频');
    await hear(app);
    const slider = app.root().querySelector('[role="slider"]')!;
    // The test page has no layout, so the slider is given a width of 100, and a press at 50 is its
    // middle.
    slider.getBoundingClientRect = () => new DOMRect(0, 0, 100, 44);
    slider.dispatchEvent(new PointerEvent('pointerdown', { clientX: 50, bubbles: true }));
    // The recording is silent while the slider is held and goes on once it is let go.
    expect(sounding(app)).toEqual([]);
    slider.dispatchEvent(new PointerEvent('pointerup', { clientX: 50, bubbles: true }));
    await hear(app);
    await app.tap('调整播放倍速');
    // A precision of -1 accepts a difference of less than 5 seconds. Half of the 90 seconds that
    // `hear` reports would be 45 and would not pass.
    expect(sounding(app)).toMatchObject([{ currentTime: expect.closeTo(33, -1), playbackRate: 1.25 }]);

    await step(app, '题目详解');
    expect(sounding(app)).toEqual([]);
    expect(app.text()).toMatch(/第 10、11 题共用本段音频.*旁白：\s*場面。.*女：\s*せりふ1。/s);
    // The sentences can be studied before the hand-in, but the explanation of the answer stays
    // away.
    expect(app.text()).not.toContain('解析pair1');
    // With all sentences hidden, the second is shown again by itself, translation and original,
    // before it is played.
    await app.tap('隐藏全部听力原文');
    await app.tap('显示第 2 句中文翻译');
    await app.tap('显示第 2 句听力原文');
    await app.tap('播放第 2 句');
    await hear(app);
    // Sentence 2 shows as playing while sentence 3 still offers to be played, which makes two
    // controls.
    expect(app.controls(/^正在播放第 2 句|播放第 3 句音频/)).toHaveLength(2);
    expect(app.text()).toContain('台词1。');
    await app.pressBack();
    expect(sounding(app)).toEqual([]);
  });
});

describe('a drill', () => {
  it('begins at its intro, is explained without a paper, and is reviewed once it has ended', async () => {
    const app = await enter('/pages/exam/listen-intro?mode=special&source=jlpt&paper_id=901&question=3');
    await app.tap('开始练习');
    await app.pass({ seconds: 1 });
    // The intro's `question=3` is not carried over into the address of the drill.
    expect(app.address()).toBe(address('special', 901));
    expect(app.text()).toMatch(/独立音频 · 第 1 题.*听下面一段录音，回答第 1 题。/s);
    await choose(app, 'A');
    const session_id = sessionOf(app);
    await step(app, '题目详解');
    // The review uses the address of the explanation with another mode. Its paper id is 0, since a
    // drill belongs to no paper.
    const review = app.address().replace('mode=special', 'mode=review');
    expect([review, app.text()]).toEqual([expect.stringContaining('paper_id=0'), expect.stringContaining('解析task')]);

    await app.open(review);
    // The session has not ended yet, so its review is refused; only after the submit below does a
    // reload open it.
    expect(app.text()).toContain('当前题目的听力复盘暂不可用，请返回解析后重新进入。');
    await app.learner.post('/practice/submit', { session_id });
    // When the material for the audio fails, the transcript and the explanation must still be
    // shown. Loading the audio again then brings the controls of the eight sentences.
    app.network.fail('/practice/reviewListeningMaterial');
    await app.tap('重新加载');
    expect(app.text()).toMatch(/本题音频暂未就绪，仍可查看.*せりふ1。.*解析task/s);
    await app.tap('重新加载音频');
    expect(app.controls(/播放第 \d 句/)).toHaveLength(8);
  });

  it('draws another one when what came is no drill, and plays questions that have only a file', async () => {
    const app = await newApp();
    // Two questions with a file each and no unit. At 10 s they last 20 s together, too short for a
    // drill; at 250 s they make 500 s, within the 480 to 600 allowed.
    const rows = (audio_duration_sec: number) =>
      [1, 2].map((no) => ({
        question_no: no,
        question_item_id: no,
        section_code: 'listening',
        audio_url: `/${no}.mp3`,
        audio_binding_level: 'item',
        audio_attachment_id: no,
        audio_duration_sec,
      }));
    app.phone.answer('/practice/sessionQuestions', { list: rows(10) });
    await app.open(address('special'));
    expect(app.text()).toContain('当前听力专项总时长不在 8–10 分钟范围');
    app.phone.answer('/practice/sessionQuestions', { list: rows(250) });
    await app.tap('重试');
    // The retry starts a second session and does not just load the questions of the refused one
    // again.
    expect(app.phone.asked('/practice/sessionStart')).toHaveLength(2);
    await app.tap('播放当前题音频');
    expect(sounding(app)).toMatchObject([{ src: '/1.mp3' }]);
  });
});

it('opens a listening question from the analysis of an ended paper, and leads back there', async () => {
  const app = await newApp();
  const exam = await finishExam(app.server, app.learner, { mode: 'full', paper_id: 51 }, '');
  await app.open(`/pages/exam/analysis?session_id=${exam.id}&question_no=57&source=jlpt`);
  await app.pass({ seconds: 1 });
  expect(app.text()).toMatch(/正确答案：2.*选项解析\s*1:/s);
  await app.tap(/题目详解/);
  expect(app.text()).toMatch(/男：\s*2、いってきます。.*正确答案/s);
  // The way back must lead to the analysis from which the question was opened, not to a running
  // exam.
  await app.tap('返回当前题目解析');
  expect(app.address()).toContain('/pages/exam/analysis');
});

it.each(['N1', 'N2', 'N3', 'N4', 'N5'])(
  'starts the listening and the reading drill of %s, never twice the same',
  async (level) => {
    const app = await newApp();
    for (const [page, section] of [
      ['listen-main', 'listening'],
      ['reading-stem', 'reading'],
    ]) {
      // Holds the item ids of each round as one sorted text, so the same questions in another
      // order would count as the same drill. Two rounds must leave two entries.
      const drawn = new Set<string>();
      for (let round = 0; round < 2; round++) {
        await app.open(`/pages/exam/${page}?mode=special&source=jlpt&level=${level}&section_code=${section}`);
        // A page that shows only an error has no option to choose, so this proves that the drill
        // has begun.
        expect(app.root().querySelector('[role="radio"]')).not.toBeNull();
        drawn.add(
          (await questionsOnServer(app))
            .map((row) => row.question_item_id)
            .sort()
            .join(),
        );
      }
      expect(drawn.size).toBe(2);
    }
  },
);

// Addresses that lack something or contradict themselves get a message that names the cause.
// Question 3, for example, lies outside the 44 to 67 that are heard in paper 51.
it.each([
  ['listen-main?paper_id=51', '缺少有效练习模式'],
  ['listen-main?mode=special', '专项练习缺少板块信息'],
  ['listen-main?mode=subject&section_code=listening', '科目练习缺少试卷信息'],
  ['listen-main?mode=subject&section_code=listening&paper_id=51&question=3', '当前题目不属于本次听力练习'],
  ['listen-main?mode=special&section_code=listening&source=kaoyan', '当前题型暂无可用试卷'],
  ['listen-intensive?mode=review&session_id=1&paper_id=51&question_no=44', '请从听力题目或解析页的当前题目进入。'],
  ['listen-intensive?mode=subject&session_id=9&paper_id=51&question=44&section_code=listening', '当前练习不可用'],
])('answers %s with %s', async (page, text) => expect((await openApp(`/pages/exam/${page}`)).text()).toContain(text));
