// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { sitExam } from '../../../server/exam/testExam';
import { newExamApp, SMALL_PAPER, smallPaperText } from '../../testing/exams';
import { lastToast } from '../../testing/openApp';
import { choose, passGuide, sessionOf, step } from './doing/testing';

/**
 * LIST and DETAIL are also compared literally with app.address(), so the order of their parameters
 * matters.
 */
const LIST = '/pages/exam/paper-list?source=jlpt&level=N3&exam_type_id=3&kind=mock';
const DETAIL = `/pages/exam/paper-detail?source=jlpt&paper_id=${SMALL_PAPER}`;
const RECORDS = `/pages/exam/paper-records?paper_id=${SMALL_PAPER}`;

it('leads from the list through a paper to its score, and back to the list, which knows of it', async () => {
  const { app } = await newExamApp();
  await app.open(LIST);
  await app.tap('第931卷');
  expect(app.text()).toMatch(/文字・語彙\s*共 2 大题.*还没有考试记录/);
  await step(app, '开始考试');
  await passGuide(app);
  await choose(app, 'A');
  await step(app, '交卷');
  await app.tap('确认交卷');
  // One right answer earns 2 of 23 points, 8.7 percent, shown as 9%.
  expect(app.text()).toMatch(/交卷完成.*总分\(23分\)\s*2\s*得分率 9%.*不合格/);
  // Questions left blank are counted apart from wrong ones, hence 0 wrong and 3 unanswered.
  expect(app.text()).toMatch(/答对 1 \/ 4 题答错 0 题未答 3 题/);

  await app.pressBack();
  expect(app.address()).toBe(LIST);
  // The list was not opened anew; coming back to it has to be enough for the paper to show as
  // done.
  expect(app.controls('第931卷')[0]!.textContent).toContain('已完成');
});

it('says that an attempt has ended while its page stood open, and begins no new one without a word', async () => {
  const { app } = await newExamApp();
  const exam = await sitExam(app.learner, { mode: 'full', paper_id: SMALL_PAPER });
  await app.open(DETAIL);
  // Hands in past the app, so the open detail page still offers to continue an attempt that has
  // ended.
  await exam.post('submit');
  await app.tap('继续考试');
  expect(app.text()).toContain('该未完成记录已不可继续，请刷新后查看结果');
  await app.tap('确定');
  // After the notice the learner stays on the paper, and the stale button is gone.
  expect([app.address(), app.controls('继续考试')]).toEqual([DETAIL, []]);
  await step(app, '开始考试');
  // A new session exists only now, after an explicit start, and it differs from the one that
  // ended.
  expect(sessionOf(app)).not.toBe(String(exam.id));
});

it('practises one section, again from its result, and returns to the paper', async () => {
  const { app } = await newExamApp();
  await app.open(DETAIL);
  await step(app, '文字・語彙');
  // The first round leaves its result by practising again, so the address check at the top of the
  // second round proves that the section was reopened. The second round leaves for the paper.
  for (const leaveBy of ['再练本科目', '返回试卷']) {
    expect(app.address()).toContain('doing-vocab?mode=subject');
    await passGuide(app);
    await choose(app, 'A');
    await step(app, '交卷');
    await app.tap('确认交卷');
    // 2 of the section's 8 points make 25%.
    expect(app.text()).toMatch(/科目练习完成.*本科目\(8分\)\s*2\s*得分率 25%\s*已完成/);
    await step(app, leaveBy);
  }
  expect(app.address()).toBe(DETAIL);
});

it.each([
  ['score', '不合格'],
  ['special-result', '继续加油'],
])('gives no verdict on the page %s before the result has come', async (page, verdict) => {
  const { app } = await newExamApp();
  await app.open(DETAIL);
  await step(app, '开始考试');
  await passGuide(app);
  await step(app, '交卷');
  await app.tap('确认交卷');
  // Nothing was answered in this session, so once its result is there the verdict is a poor one.
  const [session] = /session_id=\d+/.exec(app.address())!;

  // The result pages wait for this request too. While it is held there is no score, and a missing
  // score must not be read as zero, which would already print a verdict.
  const release = app.network.hold('/practice/submit');
  await app.open(`/pages/exam/${page}?${session}`);
  expect(app.text()).not.toMatch(/合格|加油|%/);
  release();
  await app.settle();
  expect(app.text()).toContain(verdict);
});

describe('the list', () => {
  it('is narrowed by its filter until the tab changes', async () => {
    // The second paper differs in its year, which gives the filter something to tell apart.
    const { app, finish } = await newExamApp([smallPaperText(), smallPaperText(932, { year: 2030 })]);
    await finish('A');
    await app.open(LIST);
    const papers = () => app.text().match(/第93\d卷/g);
    const filterBy = async (field: string, text: string) => {
      await app.tap('筛选');
      // Clears what the previous call entered, so each filter stands alone: the keyword below is
      // not combined with the year 2030.
      await app.tap('重置');
      await app.fill(field, text);
      await app.tap('确定');
    };
    expect(papers()).toEqual(['第931卷', '第932卷']);
    await filterBy('年份', '2030');
    expect(papers()).toEqual(['第932卷']);
    // A percent sign has to be matched as plain text; taken as a wildcard it would find both
    // papers.
    await filterBy('关键词', '%');
    expect(app.text()).toContain('当前筛选暂无试卷');
    // Switching the tab drops the keyword, otherwise this list would be empty as well.
    await app.tap('已完成');
    expect(papers()).toEqual(['第931卷']);
    await app.tap('未完成');
    expect(app.text()).toContain('暂无未完成试卷');
  });

  it('shows what it has seen before when the server is gone, and otherwise says so', async () => {
    const { app } = await newExamApp();
    await app.open(LIST);
    app.network.offline = true;
    // This tab has not been loaded before, so there is no earlier list to fall back on. The tab
    // opened first has one, and shows it along with a toast.
    await app.tap('已完成');
    expect(app.text()).toContain('加载失败，请稍后重试');
    await app.tap('全部');
    expect(app.text()).toContain('第931卷');
    expect(lastToast(app)).toBe('刷新失败，已显示上次加载的列表');
  });
});

describe('the records of a paper', () => {
  it('open a finished attempt and resume an unfinished one', async () => {
    const { app, finish } = await newExamApp();
    // Six right answers out of seven questions give the 85.7% expected below.
    const finished = await finish('AAAAAA');
    const running = await sitExam(app.learner, { mode: 'full', paper_id: SMALL_PAPER });
    await running.answerInOrder(['A', 'B']);
    // Moves the stored position to question 3 after two answers, so that resuming has a place to
    // be checked against.
    await running.post('jumpQuestion', { target_question_no: 3 });
    await app.open(DETAIL);
    expect(app.text()).toMatch(/第 2 次练习\s*最新\s*未完成/);

    await app.tap('查看全部记录');
    // The newer, unfinished attempt comes first, with dashes where it has no score or accuracy
    // yet.
    expect(app.text()).toMatch(/共练习 2 次.*中途退出 · 已答 2\/7 题\s*—\/ 23总分—正确率.*18\/ 23总分85.7%正确率/);
    // Tapping the sort label turns the order round, so the first entry is now the older, finished
    // attempt.
    await app.tap('按练习时间倒序');
    await app.tap(/第 \d 次练习/);
    expect(app.address()).toBe(`/pages/exam/score?session_id=${finished}`);
    await app.tap('关闭');
    await app.tap('第 2 次练习');
    expect(app.state()).toMatchObject({ sessionId: String(running.id), currentNo: 3 });
  });

  it('tell of an attempt whose time ran out meanwhile, and show it as finished', async () => {
    const { app } = await newExamApp();
    await sitExam(app.learner, { mode: 'full', paper_id: SMALL_PAPER });
    await app.open(RECORDS);
    // The time limit passes while the records page stays open, so the page still lists the attempt
    // as unfinished until it is tapped.
    app.skip({ minutes: 11 });
    await app.tap('第 1 次练习');
    expect(app.text()).toContain('本次考试已到时，已按当前进度结算');
    expect(app.text()).not.toContain('中途退出');
  });
});

it.each([DETAIL, RECORDS, '/pages/exam/analysis?session_id=1'])(
  '%s does not look empty when it failed',
  async (address) => {
    const { app } = await newExamApp();
    // Offline before the page is first opened, so nothing can have been loaded. The page has to
    // name the failure and not claim that there are no records.
    app.network.offline = true;
    await app.open(address);
    expect(app.text()).toContain('网络连接失败');
    expect(app.text()).not.toMatch(/暂无|还没有/);
  },
);
