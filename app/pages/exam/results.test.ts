// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { testPaperText } from '../../../scripts/content/papers/testPaper';
import { TEST_PAPER } from '../../../server/exam/testExam';
import { newExamApp, requestsTo } from '../../testing/exams';
import { lastToast } from '../../testing/openApp';
import { dayText } from '../../utils/time/timeText';
import { step, swipe } from './doing/testing';

describe('a result', () => {
  // The third address carries a broken percent sequence as its title, which decodeURIComponent
  // would reject with an error. The page has to open all the same.
  it.each([
    ['score?', '成绩尚未生成', '重新提交', '合格！'],
    ['score?mode=subject&', '成绩暂未加载', '重试加载', '合格！'],
    ['special-result?title=%E0%A4%A&', '训练结果尚未生成', '重新提交', '表现优秀！'],
  ])('on %s says that it is missing, and comes at the next try', async (page, failure, retry, verdict) => {
    const { app, finish } = await newExamApp();
    // A is the right answer throughout, so once loaded the result earns the best verdict of each
    // page.
    const session = await finish('AAAAAAA');
    // Loses one request only, so the retry button is what brings the result.
    app.network.fail('/practice/scoreDetail', 'request-lost');
    await app.open(`/pages/exam/${page}session_id=${session}`);
    expect(app.text()).toContain(failure);
    await app.tap(retry);
    expect(app.text()).toContain(verdict);
  });

  it('cannot be shared before it is there', async () => {
    const { app, finish } = await newExamApp();
    const session = await finish('AAAA', { mode: 'special', section_code: 'vocab' });
    // Keeps the page without a result while sharing is tried. The toast must appear, and no
    // percentage may be on the page yet.
    const release = app.network.hold('/practice/scoreDetail');
    await app.open(`/pages/exam/special-result?session_id=${session}`);
    await app.tap('分享');
    expect([lastToast(app), app.text()]).toEqual(['成绩生成后即可分享', expect.not.stringContaining('%')]);
    release();
    await app.settle();
    await app.tap('分享');
    expect(app.text()).toContain('100%正确率');
  });

  it('offers the way back where the address names no session', async () => {
    const { app } = await newExamApp();
    await app.open('/pages/exam/special-result');
    // Without a session there is nothing to hand in again, so the page offers only the way back,
    // here to the quiz home.
    expect(app.controls('重新提交')).toEqual([]);
    await app.tap('返回');
    expect(app.address()).toBe('/pages/quiz/index');
  });

  it("is not shown for another learner's session", async () => {
    const { app, finish } = await newExamApp();
    const session = await finish('AAAAAAA');
    // The address still names the first learner's session. For another learner the page reads as
    // if there were no result, and shows no score.
    app.logIn(app.server.learner());
    await app.open(`/pages/exam/score?session_id=${session}`);
    expect(app.text()).toContain('成绩尚未生成');
  });

  it('is shared under the day on which it was reached', async () => {
    const { app, finish } = await newExamApp();
    const session = await finish('AAAAAAB');
    // Taken before the clock moves on three days, so a card that printed the day of sharing would
    // fail.
    const day = dayText(Date.now() / 1000).replaceAll('-', '.');
    app.skip({ days: 3 });
    await app.open(`/pages/exam/score?session_id=${session}`);
    await app.tap('分享');
    expect(app.text()).toContain(app.server.house.profiles.record(app.learner.id).nickname);
    // Only the last answer is wrong, and it costs 5 of the 23 points.
    expect(app.text()).toMatch(new RegExp(`考试成绩18/ 23\\s*合格！.*用时 1 分钟\\s*考试日期 ${day}`));

    await app.tap('复制刷题分享链接');
    expect([lastToast(app), app.phone.clipboard]).toEqual(['分享链接已复制', expect.stringMatching(/^http/)]);
    // This phone cannot draw.
    await app.tap('更多');
    // The loading indicator has to be gone after a drawing that failed, or it would cover the
    // page.
    expect([lastToast(app), app.phone.loading]).toEqual(['生成失败，可截图分享', null]);
  });

  it('of essays alone is neither shown nor shared as failed', async () => {
    const { app, finish } = await newExamApp([testPaperText]);
    // Answered with text instead of a letter. No points can be given for it automatically, so the
    // pages must leave the judgement to the learner.
    const session = await finish(['作文です'], { mode: 'special', paper_id: TEST_PAPER, section_code: 'writing' });
    await app.open(`/pages/exam/special-result?source=gaokao&session_id=${session}`);
    expect(app.text()).toMatch(/请自行评判\s*2总题数全部解析/);
    await app.tap('分享');
    // A dash stands in place of the score, as a 0 would look like a failed attempt.
    expect(app.text()).toMatch(/考试成绩—\s*请自行评判/);
    expect(app.text()).not.toContain('0%');
  });
});

describe('the analysis', () => {
  // With A right throughout, 'ABAAAC' makes questions 2 and 6 wrong and leaves 7 unanswered, while
  // 1, 3, 4 and 5 are right.
  async function analysed(query = '') {
    const { app, finish } = await newExamApp();
    const session = await finish('ABAAAC');
    await app.open(`/pages/exam/analysis?session_id=${session}&from=score${query}`);
    return { app, session };
  }

  it('steps through the wrong questions, by button, swipe and list', async () => {
    const { app } = await analysed('&wrong=true');
    // The count of 3 includes the unanswered question, which is also named apart.
    expect(app.text()).toMatch(/错题（共3题）含未答 1 题1\/3\s*2番错误.*正确答案：A你的答案：B.*解析v2.*选项解析/);
    await app.tap('下一题');
    // The button led from 2 to 6. Dragging the finger left by 200 pixels counts as going on and
    // leads to 7.
    await swipe(app, '.touch-pan-y', [300, 300], [200, 300], [100, 300]);
    expect(app.text()).toMatch(/7番错误.*未作答/);
    // 7 is the last of the wrong ones. The page says so and does not start again from the first.
    await app.tap('下一题');
    expect(lastToast(app)).toBe('已经是最后一题了');

    await app.tap('题目列表');
    expect(app.controls(/^第 \d 题，错题/)).toHaveLength(3);
    // Question 3 was answered correctly, so choosing it from the list has to switch from the wrong
    // questions to all of them.
    await app.tap('第 3 题');
    expect(app.text()).toMatch(/全部（共7题）3\/7\s*3番正确/);
    expect(app.text()).not.toContain('选项解析');
  });

  it('keeps a question among the favourites in both tabs, unless the server does not', async () => {
    const { app } = await analysed('&question_no=2');
    // The first attempt to add fails, and the button must then still read '收藏', or the next tap
    // would not find it.
    app.network.fail('/practice/favoriteAdd', 'request-lost');
    await app.tap('收藏');
    expect(lastToast(app)).toBe('操作失败');
    await app.tap('收藏');
    // Question 2 is wrong and so appears in both tabs; its state has to follow it from one to the
    // other.
    await app.tap('错题解析');
    await app.tap('已收藏');
    expect(lastToast(app)).toBe('已取消收藏');
    // One removal was sent, and the server's own list confirms below that nothing is left.
    expect(requestsTo(app, 'favoriteRemove')).toHaveLength(1);
    expect((await app.learner.get<{ total: number }>('/practice/favoriteList')).data.total).toBe(0);
  });

  it("opens a question's explanation, and leads to its origin when nothing lies below it", async () => {
    const { app, session } = await analysed('&question_no=5');
    await step(app, '题目详解');
    expect(app.text()).toContain('解析r1');
    await app.pressBack();
    // Relaunching the same address leaves no page below, so the way back must come from from=score
    // instead of the page stack.
    await app.stack.relaunch(app.address());
    await app.settle();
    await app.tap('返回');
    expect(app.address()).toBe(`/pages/exam/score?session_id=${session}&source=jlpt&theme=green&from=analysis`);
  });

  it('falls back on the wrong questions where the server lists no others', async () => {
    const { app } = await newExamApp();
    // Both questions lack most fields, which makes the page fall back on its placeholders: a dash
    // for the title and the reference answer.
    const essay = { question_no: 4, question_item_id: 9, question_type: 'essay', has_video: 1, is_vip_only: 1 };
    // Its option labels count as invalid, so even the answer A that was given is shown as a dash
    // and not as a letter.
    const unlabelled = { question_no: 5, user_answer: 'A', original_option_label_status: 'invalid', options: [{}] };
    // The answer holds the wrong questions but no list of all, so asking for all can only give a
    // toast, and the wrong ones stay on view.
    app.phone.answer('/practice/scoreDetail', {
      statusCode: 200,
      data: { code: 1, data: { paper_id: 3, wrong_questions: [essay, unlabelled] } },
    });
    await app.open('/pages/exam/analysis?session_id=1');
    await app.tap('全部解析');
    expect(lastToast(app)).toBe('全部解析数据暂不可用，请稍后重试');
    expect(app.text()).toMatch(/4番—\s*参考答案：-.*请对照参考答案评判.*开通会员观看视频讲解/);
    await app.tap('下一题');
    expect(app.text()).toMatch(/正确答案：—你的答案：—.*原卷选项标签暂无法显示/);
    expect(app.text()).not.toContain('选项解析');
  });
});
