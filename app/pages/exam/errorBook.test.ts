// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { sitExam } from '../../../server/exam/testExam';
import { newExamApp, requestsTo, SMALL_PAPER, smallPaperText } from '../../testing/exams';
import { lastToast, type TestApp } from '../../testing/openApp';
import { step } from './doing/testing';

const BOOK = '/pages/exam/error-stats';
const DRILL = { mode: 'special', section_code: 'vocab' };

/** Question 2 was wrong in the first attempt at the small paper, 5 in both and 3 in the second. */
async function bookOfTwoAttempts() {
  const { app, finish } = await newExamApp([smallPaperText(), smallPaperText(932, { year: 2030 })]);
  // Any letter but A is an error here. "ABAAB" misses 2 and 5 and "AACAC" misses 3 and 5, so paper
  // 931 ends with three different errors; the single "B" gives paper 932 one, and "BB" gives the
  // drill two.
  await finish('B', { paper_id: 932 });
  await finish('BB', DRILL);
  await finish('ABAAB');
  await finish('AACAC');
  await app.open(BOOK);
  return app;
}

/**
 * The chip may also be 重置, which takes the filter back before it is confirmed.
 */
async function filterBy(app: TestApp, chip: string): Promise<void> {
  // A dialog that is still fading out would take the tap on "确定".
  await app.pass({ seconds: 1 });
  await app.tap('筛选');
  await app.tap(chip);
  await app.tap('确定');
}

describe('the error book', () => {
  it('has a card for each paper and each module of the drills, without unanswered questions', async () => {
    const app = await bookOfTwoAttempts();
    // Question 5 was missed twice but counts once, and the questions of paper 932 after the first
    // were left unanswered, so they add nothing.
    expect(app.text()).toMatch(/第931卷.*JLPTN3\s*共 3 道错题.*第932卷.*共 1 道错题/);
    await app.tap('专项训练');
    expect(app.text()).toMatch(/专项训练 - N3 文字词汇\s*学习类型：JLPT\s*共 2 道错题/);
    // The drills are of level N3, so a filter for N1 leaves no card.
    await filterBy(app, 'N1');
    expect(app.text()).toContain('当前筛选条件下暂无错题');
  });

  it('gathers the drills of a module and a level on one card, whose questions are numbered through', async () => {
    // The same paper under another level: its drill has to land on a card of its own.
    const easier = smallPaperText(933).replaceAll('N3', 'N5');
    const { app, finish } = await newExamApp([smallPaperText(), smallPaperText(932, { year: 2030 }), easier]);
    await finish('B', { ...DRILL, paper_id: 932 });
    await finish('BB', DRILL);
    await finish('B', { ...DRILL, paper_id: 933 });
    await app.open(BOOK);
    // The three N3 errors are one from paper 932 and two from paper 931.
    expect(app.text()).toMatch(/N5 文字词汇.*共 1 道错题.*N3 文字词汇.*共 3 道错题/);
    await app.tap('N3 文字词汇');
    expect(app.text()).toMatch(/专项训练 - N3 文字词汇共 3 道错题.*第 1 题.*第 2 题.*第 3 题/);
    await app.tap('第 3 题');
    // Within its own drill this question was number 1 or 2. The 3 is its place on the card, and
    // the explanation and the reminder have to use the same number.
    expect(app.text()).toMatch(/3\/3\s*3番错误/);
    await step(app, '题目详解');
    expect(app.text()).toContain('第 3 题');
    await app.pressBack();
    await app.pressBack();
    expect(app.text()).toContain('上次看到第 3 题');
  });

  it('deletes the chosen cards, or all that the filter shows, and keeps them when that fails', async () => {
    const app = await bookOfTwoAttempts();
    await app.tap('管理');
    await app.tap('删除(0)');
    expect(lastToast(app)).toBe('请先选择');
    await app.tap('第932卷');
    // The failure meets only the first request. The button still reads 删除(1) in the second round,
    // so the choice has to outlive the failed one.
    app.network.fail('/wrong/book/batchDelete');
    for (const toast of ['删除失败', '已删除1道']) {
      await app.tap('删除(1)');
      await app.tap('确定');
      expect(lastToast(app)).toBe(toast);
    }
    // One of the three errors of paper 931 is a reading question. Clearing all under this filter
    // may remove that one only, which leaves two once the filter is reset.
    await filterBy(app, '阅读理解');
    await app.tap('清空全部');
    await app.tap('确定');
    await filterBy(app, '重置');
    expect(app.text()).toMatch(/第931卷.*共 2 道错题/);
    expect(app.text()).not.toContain('第932卷');
  });

  it('steps through the errors of a card across sessions, and offers to go on where the learner stopped', async () => {
    const app = await bookOfTwoAttempts();
    await app.tap('第931卷');
    // The errors of the second attempt, 3 and 5, stand before 2, which was missed in the first
    // attempt only.
    expect(app.text()).toMatch(/第 3 题.*第 5 题错误 2 次.*第 2 题/);
    await app.tap('第 5 题');
    // C was given in the second attempt and B in the first: for a question missed twice the later
    // answer is shown.
    expect(app.text()).toMatch(/2\/3\s*5番错误.*你的答案：C/);
    await app.tap('下一题');
    // The step from 5 to 2 crosses into the first attempt, where the answer to 2 was B.
    expect(app.text()).toMatch(/3\/3\s*2番错误.*你的答案：B/);
    await app.pressBack();
    expect(app.text()).toContain('上次看到第 2 题');

    await app.pressBack();
    await app.tap('第931卷');
    await app.tap('不再提醒');
    await app.tap('继续上次第 2 题');
    expect(app.text()).toMatch(/3\/3\s*2番/);
    // Taking the star away removes question 2, the very one that the card remembers. The next
    // visit has to fall back to question 3, now the first on the card, and say why.
    await app.tap('已收藏');
    await app.stack.back(2);
    await app.settle();
    await app.tap('第931卷');
    expect(lastToast(app)).toBe('上次浏览的第 2 题已移出错题本，已为你定位到第 3 题');

    await app.tap('下一题');
    await app.pressBack();
    // Going back to the first question also drops the remembered place, so the card then opens
    // without any reminder.
    await app.tap('回到第 1 题');
    await app.pressBack();
    await app.tap('第931卷');
    expect(app.text()).not.toMatch(/续位|上次/);
  });

  it('takes a question that was answered rightly, too', async () => {
    const app = await bookOfTwoAttempts();
    await app.tap('第931卷');
    await app.tap('第 5 题');
    // Question 4 is no error and has no row on the card; it is reached through the question list
    // of the session.
    await app.tap('题目列表');
    await app.tap('第 4 题');
    await app.pass({ seconds: 1 });
    expect(app.text()).toMatch(/4番正确/);
    await app.tap('收藏');
    expect(lastToast(app)).toBe('已收藏到错题本');
    await app.stack.back(2);
    await app.settle();
    await app.tap('第931卷');
    expect(app.text()).toMatch(/第 4 题.*错误 0 次.*你的答案 A正确答案 A/);
  });

  it("carries its type filter into a card, and lists a question's attempts where it names no session", async () => {
    const { app } = await newExamApp();
    // The first row carries no session id, so a tap on it has to list attempts. The second is a
    // reading question, which the type filter in the address must hide.
    const list = [
      { id: 1, qn: 4, cnt: 3, section_code: 'vocab' },
      { id: 2, qn: 9, section_code: 'reading' },
    ];
    app.phone.answer('/wrong/book/questionList', { list, total: 2 });
    // One attempt is listed against a count of 3 in the row, and the page has to name both
    // numbers.
    app.phone.answer('/wrong/book/questionAttempts', { list: [{ answer_id: 5, user_answer: 'C' }], total: 1 });
    await app.open(`/pages/exam/wrong-paper-detail?paper_id=3&filter_type=${encodeURIComponent('文字词汇')}`);
    expect(app.text()).not.toContain('第 9 题');
    await app.tap('第 4 题');
    expect(app.text()).toMatch(/第 4 题 · 作答记录.*你的答案 C.*累计错误 3 次，当前可查看 1 条/);
  });

  it.each([BOOK, '/pages/exam/wrong-paper-detail?paper_id=3'])(
    '%s does not look empty when it failed',
    async (address) => {
      const { app } = await newExamApp();
      // Only the first load fails. The reload succeeds for a learner without errors, and just then
      // may the page say that there are none.
      app.network.fail('/wrong/book/questionList', 503);
      await app.open(address);
      expect(app.text()).not.toContain('暂无');
      await app.tap('重新加载');
      expect(app.text()).toContain('暂无错题');
    },
  );
});

describe('the favourites', () => {
  /** The first three questions are starred in an exam that still runs. */
  async function starred() {
    const { app } = await newExamApp();
    const exam = await sitExam(app.learner, { mode: 'full', paper_id: SMALL_PAPER });
    for (const { question_item_id } of (await exam.questions()).list.slice(0, 3)) {
      await exam.post('favoriteAdd', { question_item_id });
    }
    await app.open('/pages/exam/favorites');
    return { app, exam };
  }

  async function search(app: TestApp, keyword: string): Promise<void> {
    await app.fill('关键词', keyword);
    // The search is started by the Enter key, so filling in the field is followed by a key event.
    app
      .root()
      .querySelector('input')!
      .dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
    await app.settle();
  }

  it('are found by a word of their stem, and open once their exam has ended', async () => {
    const { app, exam } = await starred();
    expect(app.text()).toContain('共 3 题 · 1 套试卷');
    // In an SQL LIKE pattern "%" would match every stem; taken literally it finds none.
    await search(app, '%');
    expect(app.text()).toContain('当前筛选暂无收藏题目');
    await search(app, 'のv2');
    await app.tap('JLPT · 文字词汇 · 第2题');
    expect(lastToast(app)).toBe('该收藏暂无可查看的做题记录');

    // The same card could not be opened while the exam ran; handing it in is the only thing that
    // changes between the two taps.
    await exam.post('submit');
    await search(app, 'のv2');
    await app.tap('第2题');
    expect(app.text()).toMatch(/全部（共1题）.*2番/);
    await app.tap('已收藏');
    await app.pressBack();
    await app.tap('清空关键词');
    expect(app.text()).toContain('共 2 题');
    await app.tap('按来源筛选');
    await app.tap('题源类型：真题');
    await app.tap('确定');
    expect(app.text()).toMatch(/全部类目 · 真题.*共 0 题/);
  });

  it('open under the number that their card names, also when a drill had given them another', async () => {
    const { app } = await newExamApp();
    const drill = await sitExam(app.learner, { mode: 'special', paper_id: SMALL_PAPER, section_code: 'reading' });
    const { list } = await drill.questions();
    for (const { question_item_id } of list) await drill.post('favoriteAdd', { question_item_id });
    await drill.post('submit');
    await app.open('/pages/exam/favorites');
    for (const number of ['5', '6', '7']) {
      // The drill numbered these questions from 1, the paper from 5: the stem with r1 belongs to
      // question 5, r3 to question 7.
      await search(app, `r${Number(number) - 4}`);
      await app.tap(`第${number}题`);
      expect(app.text()).toContain(`${number}番`);
      await app.pressBack();
    }
  });

  it('are removed by their star, once for two taps, or together', async () => {
    const { app } = await starred();
    // The first request is held open so that the second tap falls while it is still under way.
    const release = app.network.hold('/practice/favoriteRemove');
    await app.tap('取消收藏');
    await app.tap('取消收藏');
    release();
    await app.settle();
    expect(requestsTo(app, 'favoriteRemove')).toHaveLength(1);

    await app.tap('管理');
    await app.tap('全选');
    app.network.fail('/practice/favoriteRemove');
    // One of three stars is gone, so two rows are chosen. They stay chosen after the failure, and
    // the second round removes them.
    for (const toast of ['删除失败', '已删除2道']) {
      await app.tap('删除（2）');
      await app.tap('删除');
      expect(lastToast(app)).toBe(toast);
    }
    expect(app.text()).toContain('暂无收藏题目');
  });
});
