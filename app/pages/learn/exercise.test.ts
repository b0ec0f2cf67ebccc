// @vitest-environment happy-dom
import { describe, expect, it, vi } from 'vitest';
import type { AnswerReceipt, BundleRecord, QuestionRecord, SessionRecord } from '../../../contract/vocabulary/exercise';
import { succeed } from '../../../platform/fake/fakePlatform';
import { catalogueBook, classicTask, granted, groupOf, restartBook } from '../../../server/learning/testing';
import { newApp } from '../../testing/openApp';
import type { ValidatedBundle } from '../../utils/learning/caches/classicBundle';
import { classicGroupRequest } from '../../utils/learning/groups/groupRequest';
import { learningKeys } from '../../utils/learning/storageKeys';
import { pageAddress } from '../../utils/navigation/pageAddress';
import type ExercisePage from './exercise.vue';

const ANSWER = '/workbook/classicPracticeAnswer';
const CREATE = '/workbook/classicPracticeCreate';
const STATE = '/workbook/classicPracticeState';
const EXIT = '/workbook/classicPracticeExit';
const HOME = '/pages/practice/index';

/** The first two words of today's task, not yet opened: four questions. */
async function practising({ hasSeenGuide = true } = {}) {
  // Failures are provoked on purpose here, and their log output would drown the test report.
  for (const level of ['error', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const app = await newApp();
  const { learner, server } = app;
  const { house } = server;
  const book = catalogueBook(house, 'n4');
  await learner.post('/workbook/join', { workbook_id: book });
  // The flag is kept with the account, so the guide stays out of the way unless a test asks for
  // it.
  await learner.post('/study_setting/save', { guide_classic_errorbook: Number(hasSeenGuide) });
  const task = await classicTask(learner, book);
  const words = task.entry_ids.slice(0, 2);
  const group = groupOf(task, words);
  const account = String(learner.id);
  const exercise = () => app.state<InstanceType<typeof ExercisePage>>().exercise;
  // Reads the newest session from the server at each call, so after a restart it gives the new one
  // if one was made.
  const session = () =>
    house.exerciseSessions.get(
      learner.id,
      house.db.prepare<[], number>('SELECT MAX(id) FROM exercise_session').pluck().get()!,
    );
  let preview: BundleRecord | undefined;
  const query = { ...group, entry_ids: words.join(), chapter_id: null };
  const address = pageAddress('/pages/learn/exercise', query);

  // Answers the question on screen. A wrong choice is B where A is right and A everywhere else, so
  // it can never hit the right one.
  const choose = async (how: 'right' | 'wrong' = 'right'): Promise<void> => {
    const at = exercise().currentIndex;
    // The preview comes first because the server may have no session yet while its creation is
    // held. Questions added later are not in the preview and are looked up in the session's queue.
    const right = preview?.feedback[at]?.correct_option ?? session().queue[at]!.question!.correct;
    await app.tap(`选项 ${how === 'right' ? right : right === 'A' ? 'B' : 'A'}：`);
  };
  return {
    app,
    house,
    learner,
    book,
    task,
    words,
    account,
    address,
    exercise,
    session,
    choose,
    open: () => app.open(address),
    /** As the cards do it: with a prepared group whose bundle is on the phone. */
    async openPrepared(): Promise<void> {
      // The exercise opens on top of this page, and a prepared round is expected to lead back to
      // it at its end.
      await app.open('/pages/kana/index');
      const { classicBundleCache, getClassicBundleIdentity } =
        await import('../../utils/learning/caches/classicBundle');
      const prepared = { ...group, preparation_token: 'classic_prepare_1' };
      // The group has to be prepared under its token before the preview for that token is
      // requested.
      await learner.post('/workbook/classicPracticePrepare', prepared);
      preview = granted(
        await learner.post<{ bundle: BundleRecord }>('/workbook/classicPracticePreview', prepared),
      ).bundle;
      // The bundle is stored under the token, the identity and the request together, so the
      // request is built from the same group as the address.
      const request = classicGroupRequest(group);
      classicBundleCache.remember(
        'classic_prepare_1',
        getClassicBundleIdentity(app.storage, request),
        request,
        preview,
      );
      // The page finds the prepared group through this record as well as through the token in its
      // address.
      app.storage.set(learningKeys.exerciseContext(account), { ...prepared, chapter_id: '' });
      // The end is the index of the second word. It comes back with the scope key in the event
      // that the cards receive.
      const back = { return_to: 'classic', interleave_end: 1, interleave_scope: 'progress_key' };
      await app.open(
        pageAddress('/pages/learn/exercise', { ...query, ...back, preparation_token: 'classic_prepare_1' }),
      );
    },
    // Half a second after a right answer the page goes on by itself, so the next round of the loop
    // meets the next question.
    async answerRight(count: number): Promise<void> {
      for (let done = 0; done < count; done += 1) {
        await choose();
        await app.pass({ ms: 500 });
      }
    },
    // A wrong answer does not go on by itself: the card has to be closed and the next question
    // asked for.
    async goOnAfterCard(): Promise<void> {
      await app.tap('关闭词卡并继续练习');
      await app.tap('下一题');
    },
    async leave(): Promise<void> {
      await app.pressBack();
      await app.tap('退出');
    },
    // Counts what the server holds, whatever the page shows.
    storedAnswers: () => session().queue.filter(({ answer }) => answer).length,
    lastToast: () => app.phone.toasts.at(-1),
  };
}

describe('judged by the server', () => {
  it('takes no answer from a tap that was on its way when the question came up', async () => {
    const { app, exercise, open, choose } = await practising();
    await open();
    await choose();
    await app.pass({ ms: 500 });
    expect(exercise().currentIndex).toBe(1);
    // A bare click sent straight to the option, at the moment when question 2 has just appeared.
    // It must not count as an answer to it.
    app.controls('选项 A：')[0]!.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
    await app.settle();
    expect(exercise().answered).toBe(false);
  });

  // One wrong answer adds a makeup question, so the total goes from 4 to 5 and one answer of five
  // makes 20%.
  it('shows the card after a wrong answer, asks again, and ends on a true result', async () => {
    const { app, house, words, account, open, choose, answerRight, goOnAfterCard, lastToast } = await practising();
    await open();
    expect(app.text()).toMatch(/2 词 · 每词 2 题.*1 \/ 4.*0%/);
    await app.tap('下一题');
    expect(lastToast()).toBe('请先选择一个答案');

    await choose('wrong');
    const { headword, pos_list: parts } = house.dictionary.entry(words[0]!)!;
    for (const text of ['答错了，再看一遍', headword, `正确答案：${parts[0]!.senses[0]!.zh_gloss}`, '1 / 5', '20%'])
      expect(app.text()).toContain(text);
    // These two seconds and four right answers of half a second each make the duration of 4 in the
    // address below.
    await app.pass({ seconds: 2 });
    await goOnAfterCard();
    await answerRight(4);

    // Both words count as learned and correct, since the makeup question was answered rightly; the
    // questions keep the miss, with 4 of 5.
    expect(app.address()).toMatch(
      /finish\?mode=classic&learned=2&total=2&correct=2&question_total=5&question_correct=4&duration=4&/,
    );
    // Once the round is finished, neither its context nor its resume record may be left for this
    // account.
    expect(app.storage.keys().filter((key) => /context|resume/.test(key) && key.includes(`_u${account}`))).toEqual([]);
  });

  it('takes an answer whose response was lost from the session, with the question that it added', async () => {
    const { app, open, choose, goOnAfterCard, storedAnswers } = await practising();
    await open();
    // The server stores the answer and only the response is lost, so the page has to learn the
    // verdict and the added question by reading the session.
    app.network.fail(ANSWER, 'answer-lost');
    await choose('wrong');
    expect(app.text()).toMatch(/1 \/ 5.*错题词卡/);
    await goOnAfterCard();

    app.network.offline = true;
    await choose();
    expect(app.text()).toContain('网络连接失败，请检查网络后重试');
    app.network.mend();
    await app.tap('重试提交当前答案');
    // Two stored answers: the one whose response was lost and the one sent again after the network
    // came back.
    expect([app.text(), storedAnswers()]).toEqual([expect.stringContaining('回答正确'), 2]);
  });

  it('takes a makeup question into a session that did not name the words that it asks', async () => {
    const { app, learner, open, choose } = await practising();
    app.phone.answer(CREATE, async ({ json }) => {
      const answer = await learner.post<{ generated_entry_ids?: number[] }>(CREATE, json);
      // Without this list the page cannot check the makeup question's word against what the
      // session announced.
      delete answer.data.generated_entry_ids;
      return { statusCode: 200, data: answer };
    });
    await open();
    await choose('wrong');
    // The empty list shows that the question was taken from the answer's receipt, without reading
    // the session again.
    expect([app.text(), app.phone.asked(STATE)]).toEqual([expect.stringContaining('1 / 5'), []]);
  });

  it('waits for a makeup question that is not made yet, and offers to ask again', async () => {
    const { app, learner, open, choose, answerRight, goOnAfterCard } = await practising();
    // Ours makes them with the answer that they make up for.
    let areMade = false;
    // Changes what the page receives and not what the server holds. It has to cover the receipt
    // and the session alike, or a reading of the session would give the question away as ready.
    const asMade = (question: QuestionRecord) =>
      question.is_makeup_question && !areMade
        ? { ...question, pending_generation: 1, generation_state: 'unavailable' }
        : question;
    app.phone.answer(ANSWER, async ({ json }) => {
      const data = granted(await learner.post<AnswerReceipt>(ANSWER, json));
      return succeed({ ...data, appended_questions: data.appended_questions.map(asMade) });
    });
    app.phone.answer(STATE, async ({ query }) => {
      const data = granted(await learner.get<SessionRecord>(STATE, Object.fromEntries(query)));
      return succeed({ ...data, questions: data.questions.map(asMade) });
    });
    await open();
    await choose('wrong');
    await goOnAfterCard();
    // Questions 2 to 4. The fifth is the makeup question, which is still marked as unavailable.
    await answerRight(3);
    expect(app.text()).toMatch(/补题暂时无法生成.*上一题/);

    areMade = true;
    await app.tap('重试生成补题');
    await answerRight(1);
    expect(app.address()).toContain('/pages/learn/finish');
  });

  it('stops for good when the book was begun anew', async () => {
    const { app, house, learner, book, open, choose } = await practising();
    await open();
    // Begins the book anew behind the open page, so the next answer belongs to a generation that
    // is over.
    restartBook(house, learner.id, book);
    await choose();
    // No reload is offered, as the session cannot be continued; the way back is all that is left.
    expect([app.text(), app.controls('重新加载')]).toEqual([expect.stringContaining('本轮练习无法继续'), []]);
    await app.tap('返回刷词');
    expect(app.address()).toBe(HOME);
  });
});

describe('judged by the phone', () => {
  it('gives verdicts before the session exists, saves them in order, and hands the result to the cards', async () => {
    const { app, words, task, account, openPrepared, choose, answerRight, goOnAfterCard, storedAnswers } =
      await practising();
    const heard: unknown[] = [];
    // Listens before the round starts, because the event is sent as the page hands over its
    // result.
    app.phone.platform.events.on('classic:group-answered', (event) => heard.push(event));
    // Held before it reaches the server, so the verdicts up to the release can come only from the
    // bundle on the phone.
    const release = app.network.hold(CREATE, 'request');
    await openPrepared();
    await answerRight(1);
    await choose('wrong');
    // Two questions are judged but none is saved, so progress stays at 0% and the total at 4.
    expect(app.text()).toMatch(/2 \/ 4.*0%.*正在确认练习，作答尚未保存.*正确答案：/);

    release();
    await app.settle();
    // Saving both answers brings the makeup question with it: 2 of 5 makes 40%.
    expect([app.text(), storedAnswers()]).toEqual([expect.stringMatching(/2 \/ 5.*40%/), 2]);
    await goOnAfterCard();
    await answerRight(3);

    expect(app.address()).toBe('/pages/kana/index');
    expect(heard).toMatchObject([{ end: 1, scopeKey: 'progress_key', taskId: task.task_id }]);
    // Four right answers out of five questions, yet both words passed, because the missed one was
    // made good.
    expect(app.storage.get(learningKeys.exerciseResult(account))).toMatchObject({
      endIndex: 1,
      entryIds: words,
      passedEntryIds: words,
      correct: 2,
      questionTotal: 5,
      questionCorrect: 4,
    });
  });

  it('keeps the way to send again in sight wherever the learner goes, and sends nothing twice', async () => {
    const { app, openPrepared, answerRight, storedAnswers } = await practising();
    await openPrepared();
    // The first answer is stored although its response is lost; the second meets a phone that is
    // offline. So the server holds one at this point.
    app.network.fail(ANSWER, 'answer-lost');
    await answerRight(1);
    app.network.offline = true;
    await answerRight(1);
    // Goes back a question to show that the retry button does not belong to the question that
    // failed.
    await app.tap('上一题');
    app.network.mend();
    expect(storedAnswers()).toBe(1);
    await app.tap('重试提交当前答案');
    // Two of four makes 50%. The first answer is sent or confirmed again without being counted
    // twice.
    expect([app.text(), storedAnswers()]).toEqual([expect.stringContaining('50%'), 2]);
  });

  it('finishes only once the server has all answers, and again after a failed check or a full storage', async () => {
    const { app, openPrepared, answerRight, lastToast } = await practising();
    await openPrepared();
    // The phone judges all four questions while no save is confirmed, so the round must wait at
    // its end.
    const release = app.network.hold(ANSWER);
    await answerRight(4);
    expect(lastToast()).toBe('正在保存本轮作答，请稍候');

    // The answers get through after the release, but the check of the session that follows them
    // fails, which alone keeps the page from finishing.
    app.network.fail(STATE, 503);
    release();
    await app.pass({ ms: 500 });
    expect(app.text()).toContain('学习服务暂时繁忙');
    // The next obstacle comes after the server's part is done: the result cannot be written, and
    // the page must not leave without it.
    app.phone.storageFull = true;
    await app.tap('重试提交当前答案');
    expect(app.text()).toContain('作答已保存，页面进度暂未保存，请重试');
    app.phone.storageFull = false;
    await app.tap('重试提交当前答案');
    expect(app.address()).toBe('/pages/kana/index');
  });

  it('gives way to the server where the two differ, and where the bundle is gone or too old', async () => {
    const { app, house, exercise, openPrepared, choose, answerRight, storedAnswers } = await practising();
    const release = app.network.hold(CREATE, 'request');
    await openPrepared();
    await choose();
    // The preparation disappears before the held request arrives, so the session that is made no
    // longer matches the bundle.
    house.db.exec('DELETE FROM prepared_group');
    release();
    await app.settle();
    // The phone's verdict is withdrawn: the question is open again, the bundle is dropped and
    // nothing was stored.
    expect([exercise().answered, exercise().bundle, storedAnswers()]).toEqual([false, null, 0]);

    await app.restart(app.address());
    const { feedback } = exercise().bundle as ValidatedBundle;
    // Turns the first verdict around in the phone's copy only. The option tapped below is right
    // for the server and wrong for the phone.
    const [key, right] = [...feedback][0]!;
    feedback.set(key, right === 'A' ? 'B' : 'A');
    await app.tap(`选项 ${right}：`);
    expect(app.text()).toContain('判分状态已更新，请重新加载确认作答');
    await app.tap('重新加载练习');

    // Eleven minutes make the bundle too old to judge by.
    app.skip({ minutes: 11 });
    app.network.hold(ANSWER);
    await answerRight(1);
    // The page stands at the second question, as the first was stored before the reload. With the
    // response held it shows no verdict and is still submitting.
    expect([exercise().currentIndex, exercise().answered, exercise().submitting]).toEqual([1, false, true]);
  });

  it('asks a dropped answer again first when its word was edited meanwhile', async () => {
    const { app, house, task, account, session, openPrepared, answerRight, lastToast } = await practising();
    await openPrepared();
    // Stops the answer on its way, so that the word can be edited before the server judges it.
    const release = app.network.hold(ANSWER, 'request');
    await answerRight(1);
    const entries = task.entry_ids.map((id) => house.dictionary.entry(id)!);
    entries[0]!.pos_list[0]!.senses[0]!.zh_gloss = '改过的意思';
    house.dictionary.replace(entries);
    release();
    await app.settle();
    expect(app.text()).toContain('学习内容已更新，正在同步最新题目');

    await app.pass({ seconds: 5 });
    expect(lastToast()).toBe('学习内容已更新，未确认选择已保留，请重新作答');
    // The choice that was not confirmed is kept as one pending item in a draft under the account
    // and the session.
    expect(app.storage.get(learningKeys.contentDraft(account, session().id))).toMatchObject({ pending: [{}] });
    await app.tap(/改过的意思/);
    // The option with the new meaning is tapped by its text, which also shows that the question
    // was renewed. One of four makes 25%.
    expect(app.text()).toMatch(/1 \/ 4.*25%.*回答正确/);
  });

  it('does not wait without end for answers that midnight has overtaken', async () => {
    const { app, openPrepared, choose, answerRight } = await practising();
    await openPrepared();
    app.network.hold(ANSWER);
    await answerRight(1);
    // The first answer is still held when the day changes, so waiting for it could go on without
    // end.
    app.skip({ days: 1 });
    await choose();
    expect(app.text()).toContain('学习身份或日期已变化，请返回后重新进入');
    // Loading again would bring the same for ever.
    expect(app.controls('重新加载练习')).toEqual([]);
    await app.tap('返回刷词');
    expect(app.address()).toBe(HOME);
  });
});

describe('coming back', () => {
  it('goes on at the first open question on the same day, and with the cards of the open words on the next', async () => {
    const { app, words, address, session, open, answerRight } = await practising();
    await open();
    // Three of four questions are done, so the page comes back at the fourth with 75%.
    await answerRight(3);
    await app.restart(address);
    expect(app.text()).toMatch(/已恢复到上次练习进度.*4 \/ 4.*75%/);

    app.skip({ days: 1 });
    // The old session has to be ended on the next day. The first try fails and leaves the reload
    // button, whose tap tries again.
    app.network.fail(EXIT);
    await app.restart(address);
    await app.tap('重新加载练习');
    // Only the second word is in the address, because the open question is one of its two.
    expect([app.address(), session().status]).toEqual([
      expect.stringMatching(`classic\\?workbook_id=\\d+&entry_ids=${words[1]}&task_id=`),
      'cancelled',
    ]);
  });

  it.each([`UPDATE exercise_session SET status = 'cancelled'`, 'DELETE FROM exercise_session'])(
    'begins a new session after %s',
    async (change) => {
      const { app, house, address, session, open, answerRight } = await practising();
      await open();
      await answerRight(1);
      // Read before the change, since afterwards the session may be gone; a different token proves
      // that a new one was made.
      const { clientToken } = session();
      house.db.exec(change);
      await app.restart(address);
      expect(app.text()).toMatch(/^练习\s*本轮练习进度.*1 \/ 4/);
      expect(session().clientToken).not.toBe(clientToken);
    },
  );

  it('leads a learner without a book to the picker', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    // A learner who has joined no book, so `practising` with its task is not used here.
    const app = await newApp();
    await app.open('/pages/learn/exercise');
    await app.pass({ seconds: 1 });
    expect(app.text()).toContain('请先选择词本');
    expect(app.text()).not.toMatch(/重新加载|新手引导/);
    await app.tap('选择词本');
    expect(app.address()).toBe('/pages/wordbook/select?selection_mode=today');
  });

  it('says why there is nothing to practise', async () => {
    const { app, learner, book, words, open } = await practising();
    // The first list has 51 ids, one above the limit of 50; the second names a chapter but no
    // words.
    const cases = [
      [`entry_ids=${Array.from({ length: 51 }, (_, id) => id + 1)}`, '本轮最多练习 50 个单词'],
      [`workbook_id=${book}&chapter_id=1`, '缺少本轮练习的单词范围'],
      [`entry_ids=${words}`, '本轮练习进度'],
    ] as const;
    for (const [query, text] of cases) {
      await app.open(`/pages/learn/exercise?${query}`);
      expect(app.text()).toContain(text);
      expect(app.text()).not.toContain('重新加载');
    }
    // Asks for the task once more, after which the address built at the start refers to one that
    // has been replaced.
    await classicTask(learner, book);
    await open();
    expect(app.text()).toMatch(/本轮练习无法继续\s*当前学习任务已更新，请返回刷词页重新进入/);
  });
});

describe('leaving', () => {
  it('asks first, closes the word card before that, and stays while the server cannot be told', async () => {
    const { app, session, open, choose, leave, lastToast } = await practising();
    await open();
    await choose('wrong');
    // With the word card open, the first press closes only the card, and the question about
    // leaving does not come up yet.
    await app.pressBack();
    await app.pass({ seconds: 1 });
    expect(app.text()).not.toMatch(/错题词卡|确认退出/);

    // One failure: the first try to leave keeps the page and the session, and the second ends
    // both.
    app.network.fail(EXIT);
    await leave();
    expect([lastToast(), session().status]).toEqual(['退出失败，请检查网络后重试', 'ongoing']);
    await leave();
    expect([app.address(), session().status]).toEqual([HOME, 'cancelled']);
  });

  it('lets the learner go at the second try without a network, and goes on there later', async () => {
    const { app, session, open, choose, leave } = await practising();
    await open();
    await choose('right');
    const { id } = session();
    // Both requests to end the session are lost, so the server still has it as ongoing when the
    // page lets the learner go. Opening the address again therefore finds the same id.
    app.network.fail(EXIT, 'request-lost', 2);
    await leave();
    await leave();
    expect([app.address(), session().status]).toEqual([HOME, 'ongoing']);
    await open();
    expect(session().id).toBe(id);
    expect(app.text()).toContain('已恢复到上次练习进度');
  });

  it('ends a session that was still being made', async () => {
    const { app, session, open, leave, lastToast } = await practising();
    // The learner leaves before the page knows the id of its session, so the exit has to wait for
    // this response.
    const release = app.network.hold(CREATE);
    await open();
    await leave();
    expect(lastToast()).toBe('正在结束本轮练习…');
    release();
    await app.settle();
    expect([app.address(), session().status]).toEqual([HOME, 'cancelled']);
  });
});

it('plays a question by itself, from the copy fetched ahead and, when that fails, from the server', async () => {
  const { app, exercise, openPrepared } = await practising();
  const { http, files } = app.phone.platform;
  const result = Promise.resolve({ statusCode: 200, tempFilePath: 'copy.mp3' });
  // Stands in for the download, with a file size given below, so that the copy counts as fetched
  // without a real file.
  vi.spyOn(http, 'download').mockReturnValue({ result, abort() {}, onProgress() {} });
  vi.spyOn(files, 'info').mockResolvedValue({ size: 1000 } as Awaited<ReturnType<typeof files.info>>);
  const sound = () => app.phone.sounds.at(-1)!;
  await openPrepared();
  await app.pass({ ms: 80 });
  expect([sound().src, app.text()]).toEqual(['copy.mp3', expect.stringContaining('音频加载中')]);

  // A broken copy must not end the playback: the same question goes on with its address on the
  // server.
  sound().fire('error', { errCode: 1, errMsg: 'broken' });
  expect(sound().src).toBe(exercise().currentQuestion.audioUrl);
  // The second source reports neither a start nor an error, so only the time limit can end the
  // wait.
  await app.pass({ seconds: 12 });
  expect(app.text()).toMatch(/重试播放\s*音频加载超时，请重试/);

  await app.tap('重试播放');
  // This refusal asks for a tap and is no fault of the sound, so the page offers the play button
  // without an error text.
  sound().fire('error', { errCode: 10001, errMsg: 'play:fail the browser wants a tap first' });
  await app.settle();
  expect(app.text()).toMatch(/播放音频\s*选项 A/);
  await app.tap('播放音频');
  // Going to the background must release every player made so far, including those that failed.
  await app.setForeground(false);
  expect(app.phone.sounds.every(({ destroyed }) => destroyed)).toBe(true);
});

it('tells of the error book once', async () => {
  const { app, address, open } = await practising({ hasSeenGuide: false });
  await open();
  await app.pass({ ms: 500 });
  await app.tap('知道了');
  // A restart drops the page's own state, so the guide stays away only if its dismissal was kept.
  await app.restart(address);
  await app.pass({ seconds: 1 });
  expect(app.text()).not.toContain('新手引导');
});
