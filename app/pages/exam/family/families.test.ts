// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import type { ExamSessionRecord } from '../../../../contract/exam/session';
import { finishExam } from '../../../../server/exam/testExam';
import { newExamApp } from '../../../testing/exams';
import { lastToast, newApp, openApp, type TestApp } from '../../../testing/openApp';
import { choose, jumpTo, passGuide, sessionOf, step } from '../doing/testing';

/**
 * "/pages/exam/gaokao-essay?question=62" becomes "gaokao-essay".
 */
const routeOf = (app: TestApp): string => app.address().split('?')[0]!.replace('/pages/exam/', '');

/**
 * The first accepted answer of each question in the order of the paper, so index 0 belongs to
 * question 1.
 */
const keysOf = (app: TestApp, paperId: number): string[] =>
  app.server.house.exams.bank.require(paperId).questions.map(({ item }) => item.answers[0]!);

/**
 * In a whole paper the guide is met again on the page of each section, so this is called after
 * every change of section.
 */
async function enter(app: TestApp): Promise<void> {
  await passGuide(app);
  await app.pass({ seconds: 1 });
}

it('leads from the kaoyan home through a whole paper to a score that leaves the written parts out', async () => {
  const app = await openApp('/pages/exam/gaokao');
  await step(app, '考研日语');
  await step(app, '真题训练');
  await step(app, '2025年 考研日语');
  expect(app.text()).toContain('满分100 · 180分钟 · 无听力');
  await step(app, '开始考试');
  await enter(app);
  await choose(app, keysOf(app, 71)[0]!);

  // Each pair holds the last question of a section and the page that the next one opens: from 20
  // the next question, 21, is on the reading page.
  for (const [last, next] of [
    [20, 'reading-stem'],
    [40, 'kaoyan-translate'],
    [45, 'gaokao-essay'],
  ] as const) {
    await jumpTo(app, last);
    await step(app, '下一题');
    expect(routeOf(app)).toBe(next);
    await enter(app);
  }
  await app.fill('我的作文', '失敗は');
  // One step back has to reach the page of the paper, not the section that was done before the
  // essay.
  await app.pressBack();
  expect(routeOf(app)).toBe('kaoyan-detail');

  await step(app, '继续考试');
  expect(routeOf(app)).toBe('gaokao-essay');
  await step(app, '交卷');
  await app.tap('确认交卷');
  // The one right answer earns 1 point. The score is out of 60, not the 100 of the whole paper,
  // because translation and essay are not judged.
  expect(app.text()).toMatch(/总分\(60分\)\s*1\s*得分率.*未计入成绩/);
});

it('shows on the home of a family what was done in that family', async () => {
  const { app, finish } = await newExamApp();
  // The three answers to the small paper belong to another family, so the kaoyan home has to count
  // 1 and not 4.
  await finish('AAB');
  await finish('A', { paper_id: 71 });
  await app.open('/pages/exam/kaoyan');
  expect(app.text()).toContain('1题累计做题');
  await step(app, '详情');
  expect(app.address()).toBe('/pages/quiz/stats?category=kaoyan');
});

it.each([
  ['gaokao', 61, 'gaokao-listen'],
  ['kaoyan', 71, 'gaokao-cloze1'],
])('leaves a %s paper from its reading section for its own page, with the list below it', async (family, id, first) => {
  // The list is opened first so that it lies below the page of the paper; the last step back
  // depends on it.
  const app = await openApp(`/pages/exam/${family}-list`);
  await app.open(`/pages/exam/${family}-detail?paper_id=${id}`);
  await step(app, '开始考试');
  expect(routeOf(app)).toBe(first);
  const questions = app.server.house.exams.bank.require(id).questions;
  // An index counts from 0 and question numbers from 1, hence the addition.
  const target_question_no = questions.findIndex(({ section }) => section.code === 'reading') + 1;
  const session_id = sessionOf(app);
  await app.pressBack();
  // The session moves on while only the page of the paper is open, so going on has to follow the
  // place held by the server and not the section that was left.
  await app.learner.post('/practice/jumpQuestion', { session_id, target_question_no });
  await step(app, '继续考试');
  expect(routeOf(app)).toBe('reading-stem');
  await app.pressBack();
  expect(routeOf(app)).toBe(`${family}-detail`);
  await app.pressBack();
  expect(routeOf(app)).toBe(`${family}-list`);
});

it.each([
  ['gaokao', '听力', 'listen-main'],
  ['gaokao', '语言知识', 'gaokao-cloze1'],
  ['gaokao', '阅读理解', 'reading-stem'],
  ['gaokao', '写作', 'gaokao-essay'],
  ['kaoyan', '完形', 'gaokao-cloze1'],
  ['kaoyan', '阅读', 'reading-stem'],
  ['kaoyan', '日译汉', 'kaoyan-translate'],
  ['kaoyan', '作文', 'gaokao-essay'],
])('takes the %s drill %s from its card to a result', async (family, card, route) => {
  const app = await openApp(`/pages/exam/${family}`);
  await step(app, card);
  expect(routeOf(app)).toBe(route);
  // The drill is handed in without an answer; the result must come all the same and name the
  // family it belongs to.
  await step(app, '交卷');
  await app.tap('确认交卷');
  expect(app.address()).toContain(`special-result?source=${family}`);
});

it('counts the questions of a paper without a level, not its problems', async () => {
  const app = await openApp('/pages/exam/paper-detail?source=others&paper_id=81');
  expect(app.text()).toMatch(/共 \d+ 题/);
  expect(app.text()).not.toContain('大题');
});

it('opens the paper of the other exam from both cards, and says so where there is no such exam', async () => {
  const app = await openApp('/pages/exam/others');
  for (const card of ['真题训练', '模拟训练']) {
    await step(app, card);
    expect(app.text()).toContain('大学日语四级');
    await app.pressBack();
  }
  // Neither row is the other exam: one has no category and one is the JLPT. The restart makes the
  // page ask for the tree again.
  app.phone.answer('/practice/examTypeTree', { list: [{ id: 9 }, { id: 1, category: 'JLPT' }] });
  await app.restart('/pages/exam/others');
  await step(app, '真题训练');
  expect(lastToast(app)).toBe('暂无可用题库，请先配置学习类型');
});

describe('the lists', () => {
  it.each([
    ['gaokao-list', '2025年 高考'],
    ['gaokao-list?type=MOCK', '2026年 高考'],
    ['kaoyan-list?type=Mock', '2025年 考研'],
    ['kaoyan-list?kind=mock&type=real', '2026年11月 考研'],
    ['gaokao-special-list', '2025年 高考'],
  ])('%s holds only the paper of %s', async (address, paper) => {
    const app = await openApp(`/pages/exam/${address}`);
    // The match collects every paper title in the text, so a second paper would fail the test. The
    // rows also show that the case of the type does not matter and that "kind" goes before "type".
    expect(app.text().match(/20\d\d年\S* [高考][考研]/g)).toEqual([paper]);
  });

  it('refuses a year that is none for the gaokao, and keeps the filter under another tab', async () => {
    const app = await openApp('/pages/exam/gaokao-list');
    await app.tap('筛选');
    await app.fill('年份', '1899');
    await app.tap('确定');
    // The dialog stays open after the refusal, which is why the year can be filled in again at
    // once.
    expect(lastToast(app)).toBe('请输入有效的四位年份');
    await app.fill('年份', '2025');
    await app.tap('5星');
    await app.tap('确定');
    // Changing the tab must not drop the year and the stars; the line with the filter still names
    // both.
    await app.tap('未完成');
    expect(app.text()).toMatch(/筛选：2025年 · 5星难度.*当前筛选条件下暂无试卷/);
  });

  it('opens the drill of one kaoyan paper, and the product page for a locked one', async () => {
    const app = await openApp(`/pages/exam/kaoyan-special-list?type=${encodeURIComponent('完形填空')}`);
    await step(app, '2025年 考研');
    expect(app.text()).toContain('技術の進歩に');

    // A paper with can_access 0 has to lead to the product page instead of its own.
    app.phone.answer('/practice/paperList', { list: [{ id: 1, name: '甲卷', source_type: 'real', can_access: 0 }] });
    await app.restart('/pages/exam/kaoyan-list');
    await step(app, '甲卷');
    expect(app.address()).toBe('/pages/profile/vip');
  });
});

describe('gaokao listening', () => {
  const ADDRESS = '/pages/exam/gaokao-listen?mode=full&paper_id=61&section_code=listening';

  it('names three options as three, and holds the learner until the recording has ended', async () => {
    const app = await openApp(ADDRESS);
    await enter(app);
    // The clock starts from two hours and a few seconds have passed, so the last digit is left
    // open.
    expect(app.text()).toMatch(/01:59:5\d.*問題1（三択一）\s*1番\./);
    // Question 21 lies in another section, and the recording still plays, so the page must stay
    // and give the reason.
    await jumpTo(app, 21);
    expect([routeOf(app), lastToast(app)]).toEqual(['gaokao-listen', '音频播放中，播完后可切换题型']);
  });

  it('follows a paper that went on elsewhere while the app was away', async () => {
    const app = await openApp(ADDRESS);
    await app.setForeground(false);
    const { sessionId: session_id } = app.state<{ sessionId: string }>();
    // The session is moved while the app is in the background. On its return the page has to learn
    // the new place from the server and change to the essay.
    await app.learner.post('/practice/jumpQuestion', { session_id, target_question_no: 62 });
    await app.setForeground(true);
    await app.pass({ seconds: 1 });
    expect(app.address()).toMatch(/gaokao-essay\?.*question=62/);
  });

  it.each([
    ['', '缺少有效练习模式'],
    ['?mode=special', '专项练习缺少板块信息'],
    ['?mode=full&paper_id=9999', '试卷初始化失败'],
  ])('refuses the address "%s"', async (query, text) => {
    // The three addresses lack a mode, lack the section of a drill, and name a paper that cannot
    // be started.
    const app = await openApp(`/pages/exam/gaokao-listen${query}`);
    expect(app.text()).toMatch(new RegExp(`无法开始练习\\s*${text}`));
  });
});

it.each(['gaokao-listen', 'listen-main'])(
  '%s refuses a section that no page serves, instead of loading for ever',
  async (page) => {
    const app = await newApp();
    // The session is a real one, so the unknown section code in the address is the only thing left
    // to refuse.
    const { data } = await app.learner.post<ExamSessionRecord>('/practice/sessionStart', {
      mode: 'full',
      paper_id: 61,
    });
    await app.open(`/pages/exam/${page}?mode=full&paper_id=61&session_id=${data.session_id}&section_code=speaking`);
    await app.pass({ seconds: 1 });
    expect(app.text()).toMatch(/无法开始练习\s*当前考试进度所属板块暂不支持/);
  },
);

it('does not pass off an earlier attempt as the latest when the records cannot be had', async () => {
  const app = await newApp();
  await finishExam(app.server, app.learner, { mode: 'full', paper_id: 71 }, []);
  await app.open('/pages/exam/kaoyan-detail?paper_id=71');
  expect(app.text()).toContain('第 1 次练习');
  await step(app, '开始考试');
  // The first attempt is known from the earlier load, and the second has just begun. With the new
  // load lost, the page must show the failure instead of attempt 1; the reload then finds attempt
  // 2.
  app.network.fail('/practice/paperRecords', 'request-lost');
  await app.pressBack();
  await app.pass({ seconds: 1 });
  expect(app.text()).toContain('考试记录加载失败，请重试');
  await app.tap('重新加载');
  expect(app.text()).toContain('第 2 次练习');
});

it('shows on the family score page only what was judged', async () => {
  const app = await newApp();
  // Every key is handed in, so the judged parts reach 60 of 60, while the translation still waits
  // for the learner's own marking.
  const { id } = await finishExam(app.server, app.learner, { mode: 'full', paper_id: 71 }, keysOf(app, 71));
  await app.open(`/pages/exam/kaoyan-score?session_id=${id}`);
  expect(app.text()).toMatch(/60\s*分\/60.*合格.*完形填空\s*20\/20分.*日译汉\s*待自评/);
});

it.each([
  ['gaokao-cloze2?mode=special&source=&level=%20', 'gaokao-cloze1?source=gaokao&section_code=cloze&mode=special'],
  [
    'gaokao-analysis?wrong=1&id=7&question_no=9&title=a%26b',
    'analysis?source=gaokao&session_id=&from=score&question_no=7&title=a%26b',
  ],
])('leads the old address %s on', async (old, present) => {
  // In the first row the blank source becomes gaokao and the blank level is dropped. In the second
  // the question number comes from "id", 7, and not from "question_no", 9; the title keeps its
  // encoding.
  expect((await openApp(`/pages/exam/${old}`)).address()).toBe(`/pages/exam/${present}`);
});

describe('the kaoyan error book', () => {
  /** Questions 1 and 2 (cloze) and 21 (reading) of paper 71 are wrong. */
  async function withErrors(): Promise<TestApp> {
    const app = await newApp();
    // The indexes 0, 1 and 20 are questions 1, 2 and 21. Each gets A, or B where A is the key, so
    // it is wrong for certain; the other questions get their key.
    const answers = keysOf(app, 71).map((key, at) => ([0, 1, 20].includes(at) ? (key === 'A' ? 'B' : 'A') : key));
    await finishExam(app.server, app.learner, { mode: 'full', paper_id: 71 }, answers);
    await app.open('/pages/exam/kaoyan-errors');
    return app;
  }
  const listed = (app: TestApp) => app.text().match(/第\d+题/g);

  it('opens on the errors of drills when there are no others', async () => {
    const app = await newApp();
    // The drill names an exam type and no paper, so its errors belong to the drills and the tab of
    // the papers stays empty.
    await finishExam(app.server, app.learner, { mode: 'special', exam_type_id: 7, section_code: 'reading' }, 'AAAAA');
    await app.open('/pages/exam/kaoyan-errors');
    expect(app.text()).toContain('考研日语 阅读专项训练');
    await app.tap('套卷错题');
    expect(app.text()).toContain('练习中答错的题目会自动收录在这里');
  });

  it('deletes only chosen rows that the filter still shows', async () => {
    const app = await withErrors();
    await app.tap('管理');
    await app.tap('全选');
    // All three errors are chosen before the filter narrows the list to the reading one. The
    // button then counts 1, and the restart proves that the two hidden rows were kept.
    await app.tap('全部题型');
    await app.tap('阅读理解');
    await app.tap('删除(1)');
    await app.tap('确定');
    await app.restart('/pages/exam/kaoyan-errors');
    expect(listed(app)).toEqual(['第1题', '第2题']);
  });

  it('opens the question that was tapped, and has the errors of its paper done again with their passages', async () => {
    const app = await withErrors();
    // The index counts from 0, so 2 opens the third row, question 21, after 1 and 2.
    await app.tap('查看解析', 2);
    expect(app.text()).toContain('「これ」は何を指すか');
    await app.pressBack();
    await app.pass({ seconds: 1 });

    await step(app, '重新作答');
    expect(app.text()).toMatch(/1 \/ 3.*待つ時間は/);
    // The blank that is asked for stands with its options, not below the long passage.
    expect(app.text()).toMatch(/本节 1\/3\s*技術の進歩に（①）/);
    await choose(app, keysOf(app, 71)[0]!);
    await step(app, '题目详解');
    expect(app.text()).toContain('同步发生');
    await app.pressBack();
    await app.pass({ seconds: 1 });
    // One of the three was answered rightly this time. The book afterwards still counts 3 errors
    // in total, but only 2 as not mastered.
    await step(app, '交卷');
    await app.tap('确认交卷');
    expect(app.text()).toContain('考研日语 错题重做');
    await app.restart('/pages/exam/kaoyan-errors');
    expect(app.text()).toMatch(/3\s*累计错题.*2\s*未掌握/);
  });
});
