// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { restartBook } from '../../../../server/learning/testing';
import { confirmExit, judgeRows, shownVerdicts } from '../../../testing/judging';
import { isOn, sentTo } from '../../../testing/study';
import { newSpeedStudy, SUBMIT } from './testing';

/** Three words are judged, and the last group is shown. */
async function beforeFinish() {
  const study = await newSpeedStudy();
  await study.enter();
  await judgeRows(study.app, 'kuk');
  await study.app.tap('下一组');
  return study;
}

type Study = Awaited<ReturnType<typeof beforeFinish>>;

describe('a save that fails', () => {
  // The lost answer leaves open whether the server has saved the batch. The round therefore stays
  // locked, since a changed batch could no longer be repeated under the same token.
  it('locks the round, lets the learner leave, and is sent again with its token on the next day', async () => {
    const { app, enter, saved, learnedCount } = await beforeFinish();
    app.network.fail(SUBMIT, 'answer-lost', 2);
    await app.tap(/^完成$/);
    expect(app.text()).toContain('网络连接失败，判断已暂存，请联网后重试');
    await judgeRows(app, 'k');
    expect([shownVerdicts(app), app.phone.toasts.at(-1)]).toEqual([
      '----',
      '结果确认中，暂不能修改，请重试保存或暂存退出',
    ]);
    await confirmExit(app);
    await app.tap(/^暂存并退出$/);
    expect(isOn(app, 'index/index')).toBe(true);

    app.skip({ days: 1 });
    // No tap is needed here: opening the page a day later settles the waiting batch and leads
    // straight to the finish.
    await enter();
    expect([isOn(app, 'learn/finish'), saved(), learnedCount()]).toEqual([true, 'kuk-------', 3]);
    // However often it was sent, the body is identical, token included. That is how the learned
    // count stays at 3 and does not grow with the retries.
    expect(new Set(sentTo(app, SUBMIT).map((body) => JSON.stringify(body))).size).toBe(1);
  });

  it('of an exit is taken up after a restart, and a frozen draft always offers the retry', async () => {
    const { app, speed, saved } = await beforeFinish();
    app.network.fail(SUBMIT);
    await confirmExit(app);
    await app.tap('继续重试');
    expect(saved()).toBe('kuk-------');
    // The first step does nothing and the second restarts the app, so the same lock is checked on
    // the open page and again after it was loaded from the storage.
    for (const step of [async () => {}, () => app.restart(speed)]) {
      await step();
      expect(app.text()).toContain('结果确认中，暂不能改选或换组');
    }
    // This retry lifts the lock, and the next word can be judged.
    await app.tap(/^重试保存$/);
    await judgeRows(app, 'u');
    app.network.fail(SUBMIT);
    await app.tap(/^完成$/);
    await app.restart(speed);
    expect([shownVerdicts(app), app.phone.toasts.at(-1)]).toEqual(['u---', '检测到待确认保存，点击重试']);
    await app.tap(/^重试保存$/);
    // The retry also carries out the finish that had failed: three words from before and the new u
    // make four, two of them known.
    expect([saved(), app.address()]).toEqual(['kuk---u---', expect.stringContaining('learned=4&total=10&correct=2')]);
  });

  it('that takes long can be left, and is brought to its end at the next visit', async () => {
    const { app, enter, saved, learnedCount } = await beforeFinish();
    const release = app.network.hold(SUBMIT);
    await confirmExit(app);
    // The exit is still waiting for its save. Going back a second time brings up the question that
    // lets the learner leave without the answer.
    await app.pressBack();
    await app.tap(/^暂存并退出$/);
    expect(isOn(app, 'index/index')).toBe(true);
    release();
    await app.pass({ seconds: 1 });
    // The answer arrives after the page was left, and must not move the learner away from the home
    // page.
    expect(isOn(app, 'index/index')).toBe(true);
    await enter();
    // The next visit settles the stored record without counting the words twice.
    expect([saved(), learnedCount()]).toEqual(['kuk-------', 3]);
  });

  it('is not applied when its answer arrives for another login, and the page can be left', async () => {
    const { app, server, keysOf } = await beforeFinish();
    const release = app.network.hold(SUBMIT);
    await app.tap(/^完成$/);
    app.logIn(server.learner());
    release();
    await app.settle();
    // The login is compared after the wait. It no longer matches, so the record stays pending
    // under the account that made it and the answer changes nothing.
    expect(app.storage.get(keysOf('speed_submission_recovery')[0]!)).toMatchObject({ state: 'pending' });
    await app.pressBack();
    expect(isOn(app, 'index/index')).toBe(true);
  });
});

describe('a task that has ended', () => {
  // Each ending is applied after three words were judged and before they are sent. The removed
  // word is the tenth, which has no judgement yet.
  const endings: [string, (study: Study) => unknown][] = [
    ['at midnight', ({ app }) => app.skip({ days: 1 })],
    [
      'with a word that was removed',
      ({ learner, bookId, entryIds }) =>
        learner.post('/workbook/removeEntry', { workbook_id: bookId, entry_id: entryIds[9] }),
    ],
    [
      'with a round on another device',
      ({ learner, bookId }) =>
        learner.post('/workbook/learningTaskCreate', {
          workbook_id: bookId,
          mode: 'speed',
          client_token: 'other_device',
        }),
    ],
  ];

  it.each(endings)('%s takes no judgement along, neither at the finish nor at the next visit', async (_how, end) => {
    const finished = await beforeFinish();
    await end(finished);
    await finished.app.tap(/^完成$/);
    // The task is over, but its three judgements still reach the server and the finish is shown.
    expect([isOn(finished.app, 'learn/finish'), finished.saved()]).toEqual([true, 'kuk-------']);

    const left = await beforeFinish();
    await end(left);
    await left.app.restart(left.speed);
    // The restart has sent the old judgements and begun another round, hence six rows without a
    // verdict.
    expect([left.saved(), shownVerdicts(left.app)]).toEqual(['kuk-------', '------']);
    await judgeRows(left.app, 'u');
    await confirmExit(left.app);
    // The new round starts behind the words already learned, so its first judgement lands in the
    // fourth place.
    expect(left.saved()).toBe('kuku------');
  });

  it('with a restart on another device is archived at the finish, and a new round begins', async () => {
    const { app, server, learner, bookId, saved, keysOf } = await beforeFinish();
    restartBook(server.house, learner.id, bookId);
    await app.tap(/^完成$/);
    expect(app.phone.toasts).toEqual(['上次任务已结束，未保存的判断未计入学习进度']);
    // After a restart of the book the old judgements may not count any more. They are kept in an
    // archive record with their three items, while the server has none of them.
    expect(app.storage.get(keysOf('speed_task_ended')[0]!)).toMatchObject({ recovery: { items: { length: 3 } } });
    expect([shownVerdicts(app), saved()]).toEqual(['------', '----------']);
    await judgeRows(app, 'u');
    await confirmExit(app);
    // The book begins anew, so this judgement is for the first word again.
    expect(saved()).toBe('u---------');
  });

  it('with a restart on this phone lets the open page go, and is archived by the next', async () => {
    const { app, server, learner, bookId, enter } = await beforeFinish();
    restartBook(server.house, learner.id, bookId);
    // The mark on the phone says generation 1 while the open round has 0. With that
    // isCurrentSpeedIdentity is false, and the page takes no further judgement and leaves without
    // a question.
    app.storage.set(`workbook_restart_v2_u${learner.id}_${bookId}`, {
      restart_generation: 1,
      restarted_at: Date.now(),
    });
    await judgeRows(app, 'k');
    expect(shownVerdicts(app)).toBe('----');
    await app.pressBack();
    expect(isOn(app, 'index/index')).toBe(true);
    await app.pass({ seconds: 1 });
    await enter();
    // The next visit sets the old draft aside, says so once, and starts with a fresh group.
    expect([shownVerdicts(app), app.phone.toasts]).toEqual(['------', ['上次任务已结束，旧草稿已保留，正在重新安排']]);
  });
});

it('of two pages on one round the one that wrote last goes on, and the other can be left', async () => {
  const { app, speed, enter, saved } = await beforeFinish();
  // Opens a second page on the same round, above the first. Its judgement is written to the draft
  // that both pages share.
  await enter();
  await judgeRows(app, 'u');
  await app.stack.back();
  await app.pass({ ms: 400 });
  await judgeRows(app, 'kk');
  // The first page still has the older state of the draft. Writing it would erase the u of the
  // other page, so both judgements are refused.
  expect([shownVerdicts(app), app.phone.toasts.at(-1)]).toEqual(['----', '其他学习页面已更新草稿，请重新进入']);
  await app.pressBack();
  expect(isOn(app, 'index/index')).toBe(true);
  await app.restart(speed);
  await app.tap(/^完成$/);
  // The u of the second page is saved, and the refused kk is not.
  expect(saved()).toBe('kuk---u---');
});

describe('a full storage', () => {
  it('takes a judgement back, sends nothing, and lets the learner leave with what the draft has', async () => {
    const { app, enter, saved } = await beforeFinish();
    app.phone.storageFull = true;
    await judgeRows(app, 'k');
    await app.tap(/^完成$/);
    // The same message comes twice, once for the judgement and once for the finish. A judgement
    // that can't be stored is not shown as made.
    expect([shownVerdicts(app), app.phone.toasts]).toEqual(['----', Array(2).fill('续学进度保存失败，请重试')]);
    await confirmExit(app);
    await app.tap(/^暂存并退出$/);
    // The learner gets away although the storage is still full, and nothing was sent. The three
    // words stored earlier are still in the draft for the next visit.
    expect([isOn(app, 'index/index'), sentTo(app, SUBMIT)]).toEqual([true, []]);
    app.phone.storageFull = false;
    await enter();
    await app.tap(/^完成$/);
    expect(saved()).toBe('kuk-------');
  });

  it('holds nobody who has nothing to send', async () => {
    const { app, enter } = await newSpeedStudy();
    await enter();
    app.phone.storageFull = true;
    // Without a judgement there is nothing to lose, so the usual confirmation is enough and no
    // second question follows.
    await confirmExit(app);
    expect(isOn(app, 'index/index')).toBe(true);
  });

  it('keeps a batch that the server has saved waiting, until its confirmation can be stored', async () => {
    const { app, learnedCount } = await beforeFinish();
    const release = app.network.hold(SUBMIT);
    await app.tap(/^完成$/);
    // The storage fills up between the request and its answer, so the server has the batch but the
    // phone can't record that.
    app.phone.storageFull = true;
    release();
    await app.settle();
    expect(app.phone.toasts).toEqual(['服务端已保存，但本机断点写入失败，请点击重试确认']);
    app.phone.storageFull = false;
    await app.tap(/^重试保存$/);
    // The retry confirms the same batch again, and the count is 3, not 6.
    expect([app.address(), learnedCount()]).toEqual([expect.stringContaining('learned=3&'), 3]);
  });
});

// Both records claim that the first word is confirmed. The staying one still has the second word
// queued, and the retry sends just that. The advancing one opens the second group, from where the
// way back is offered, and sends nothing.
it.each([
  { action: 'stay', next_group_no: 1, queued: [1], main: /^重试保存$/, sent: '-k--------' },
  { action: 'advance', next_group_no: 2, queued: [], main: /^上一组$/, sent: '----------' },
])('a confirmed "$action" record of an earlier version is followed', async ({ queued, main, sent, ...record }) => {
  const { app, learner, bookId, speed, entryIds, enter, saved, keysOf } = await newSpeedStudy();
  await enter();
  await judgeRows(app, 'k');
  // The record is found by its task id as well, so the id is taken from the draft that the
  // judgement above has stored.
  const { task_id } = app.storage.get(keysOf('speed_progress')[0]!) as { task_id: number };
  const item = (at: number) => ({ entry_id: entryIds[at], mark_type: 'simple', is_star: 0, familiarity: 3 });
  app.storage.set(`speed_submission_recovery_v4_u${learner.id}_${bookId}_g0_t${task_id}`, {
    schema: 4,
    state: 'confirmed',
    workbook_id: String(bookId),
    task_id,
    group_no: 1,
    ...record,
    items: [item(0)],
    queued_items: queued.map(item),
    client_token: 'older_token',
    saved_at: Date.now(),
  });
  await app.restart(speed);
  await app.tap(main);
  // The first place stays empty on the server, since the page takes the record's word for it and
  // does not send that item again. Both cases end in the first group, where a next group is
  // offered.
  expect([saved(), app.controls('下一组').length > 0]).toEqual([sent, true]);
});
