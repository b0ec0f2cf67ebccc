// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { confirmExit, judgeRow, judgeRows, learningEvents, shownVerdicts, shownWords } from '../../../testing/judging';
import { newApp } from '../../../testing/openApp';
import { isOn, sentTo } from '../../../testing/study';
import { swipe } from '../../exam/doing/testing';
import { newSpeedStudy, SUBMIT } from './testing';

describe('a round of the daily task', () => {
  // In the verdict strings k is known, u is unknown and - is a row without a judgement, which
  // judgeRows passes over. The ten words of the day make a group of six and a group of four.
  it('sends the last judgement of each word at its end, and then offers more words', async () => {
    const { app, server, learner, enter, saved, keysOf } = await newSpeedStudy();
    await enter();
    await app.tap('下一组');
    expect(app.phone.toasts).toEqual(['请至少判断一个单词']);
    await judgeRows(app, 'kuk');
    expect(app.text()).toContain('第 1 组 共 2 组进度 3/10');
    await app.tap('下一组');
    await judgeRows(app, 'k');
    // The whole group becomes unknown, including the word that was just judged known. That is why
    // the saved string ends in uuuu.
    await app.tap('全部不认识');
    await app.tap('跳过本组');
    expect(app.phone.toasts.at(-1)).toBe('已是最后一组，请点击完成提交');
    await app.tap('上一组');
    expect(shownVerdicts(app)).toBe('kuk---');
    // The first row keeps its k, and the second and third change sides, so kuk--- becomes kkukkk.
    await judgeRows(app, '-kukkk');
    await app.tap('跳过本组');
    // Changing groups sends nothing: until the finish the judgements are kept on the phone, where
    // they can still be changed.
    expect(sentTo(app, SUBMIT)).toEqual([]);

    await app.tap(/^完成$/);
    expect(app.address()).toMatch(
      /finish\?mode=speed&learned=10&total=10&correct=5&duration=\d+&round_result_id=round_/,
    );
    expect(app.text()).toContain('今日目标 10 词，已学习 10 词');
    // Six places come from the corrected first group and four from the second. The five k give
    // correct=5, and the five u are the words in the favorites folder below.
    expect(saved()).toBe('kkukkkuuuu');
    expect(server.house.favorites.folders(learner.id)).toMatchObject([{ name: '极速模式', word_count: 5 }]);
    // A finished round leaves neither its own keys nor the reference to the active task in the
    // storage.
    expect([...keysOf('speed_'), ...keysOf('learning_task_active')]).toEqual([]);

    await enter();
    await app.tap('继续学新词');
    await app.tap('10 词');
    await app.tap('开始学习');
    expect(app.text()).toContain('进度 0/10');
    await judgeRows(app, 'k');
    await confirmExit(app);
    // The extra words continue after the ten of the daily task, so the new k stands in the
    // eleventh place.
    expect(saved(12)).toBe('kkukkkuuuuk-');
    // The list must match in length too, so there is one start and one end for each round. The
    // exit counts the single extra word and not the ten before it.
    expect(learningEvents(app)).toMatchObject([
      { event_name: 'vocab_learn_start', page_key: 'vocab_speed' },
      { event_name: 'vocab_learn_finish', props: { word_count: 10, known_count: 5 } },
      { event_name: 'vocab_learn_start' },
      { event_name: 'vocab_learn_exit', props: { word_count: 1, known_count: 1 } },
    ]);
  });

  it('stays open after an exit, and keeps what is judged in later groups when the app is closed', async () => {
    const { app, speed, enter, saved, learnedCount } = await newSpeedStudy();
    await enter();
    await judgeRows(app, 'ku');
    await app.pressBack();
    await app.tap('取消');
    // Asking to leave saves nothing by itself; the two judgements go out when the exit is
    // confirmed.
    expect(saved()).toBe('----------');
    await confirmExit(app);
    expect([isOn(app, 'index/index'), saved()]).toEqual([true, 'ku--------']);

    await enter();
    // The first word was confirmed by the exit, so the u has no effect on it, while the third row
    // is still open and takes its k.
    await judgeRows(app, 'u-k');
    expect(shownVerdicts(app)).toBe('kuk---');
    await app.tap('下一组');
    await judgeRows(app, 'u');
    await app.restart(speed);
    // The restart comes back to the second group. Progress is 4 of 10: two words confirmed by the
    // exit, and two that are held in the draft.
    expect([shownVerdicts(app), app.text()]).toEqual(['u---', expect.stringContaining('进度 4/10')]);
    await judgeRows(app, '-k');
    await app.tap(/^完成$/);
    expect([saved(), learnedCount()]).toEqual(['kuk---uk--', 5]);
    expect(app.address()).toContain('learned=5&total=10&correct=3');
    // The address counts the whole task, five words with three known. The round result leaves out
    // the two words saved by the exit: what remains is k, u and k, so three words with two known.
    expect(app.state()['roundResult']).toMatchObject({ wordCount: 3, totalCount: 3, correctCount: 2 });
  });

  it('replaces a stored draft that it has no use for', async () => {
    const { app, speed, enter, keysOf } = await newSpeedStudy();
    await enter();
    await judgeRows(app, 'kk');
    const [key = ''] = keysOf('speed_progress');
    const draft = app.storage.get(key) as { snapshot_ids: number[] };
    // The ids are the same but their order is reversed, which is enough to make the draft unusable
    // for this session.
    app.storage.set(key, { ...draft, snapshot_ids: draft.snapshot_ids.toReversed() });
    await app.restart(speed);
    await judgeRows(app, '--u');
    // The old judgements are gone, and the new one is stored over the rejected draft without a
    // complaint.
    expect([shownVerdicts(app), app.phone.toasts]).toEqual(['--u---', []]);
  });

  it('loses nothing of its draft to a load that fails half way', async () => {
    const { app, speed, enter } = await newSpeedStudy();
    await enter();
    await judgeRows(app, 'ku');
    // The session is created, but its words can't be loaded. The draft must outlast this state, as
    // the next visit shows with ku----.
    app.network.fail('/workbook/entries');
    await app.restart(speed);
    expect(app.text()).toContain('网络连接失败，请检查网络后重试');
    await app.tap(/^退出$/);
    await enter();
    expect(shownVerdicts(app)).toBe('ku----');
  });

  it('loads only the group again that has failed', async () => {
    const { app, enter } = await newSpeedStudy();
    await enter();
    app.network.fail('/workbook/entries', 503);
    await app.tap('跳过本组');
    expect(app.text()).toContain('学习服务暂不可用，请稍后重试');
    await app.tap('重新加载');
    // The four open rows belong to the second group. One request for a session in the whole test
    // means that the reload reused the session and fetched just the words.
    expect([shownVerdicts(app), app.phone.asked('/workbook/speedSessionCreate').length]).toEqual(['----', 1]);
  });
});

describe('the rows', () => {
  it('are judged by a swipe, which is no tap; an unknown word opens its card, and a full group leads on', async () => {
    const { app, entryIds, enter } = await newSpeedStudy();
    app.storage.set('drillSettings', { audioSpeed: 1.5 });
    await enter();
    await app.tap('自动下一组');
    await swipe(app, 'li', [100, 0], [164, 0]);
    // A browser may send a click after a swipe. This one is swallowed: no meaning is opened and no
    // sound is played, so the next tap is the first that counts.
    app.controls('点击显示词义')[0]!.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
    expect(app.phone.sounds).toEqual([]);
    await app.tap('点击显示词义');
    expect(app.controls('点击显示词义')).toHaveLength(5);
    expect(app.phone.sounds).toMatchObject([
      { src: expect.stringContaining(`entry_id=${entryIds[0]}`), playbackRate: 1.5 },
    ]);

    await judgeRows(app, '--kkkk');
    // A swipe to the left means unknown. It fills the last open row and opens the card of that
    // word, which takes precedence over going on to the next group.
    await swipe(app, 'li:nth-child(2)', [200, 0], [100, 0]);
    expect(app.address()).toBe(`/pages/word/detail?id=${entryIds[1]}`);
    // The setting is changed while the card is open and holds on return: the swipe leaves the
    // first row known. Coming back does not move the full group on either.
    app.storage.set('drillSettings', { speedSwipe: false });
    await app.pressBack();
    await swipe(app, 'li', [200, 0], [100, 0]);
    await app.pass({ seconds: 1 });
    expect(shownVerdicts(app)).toBe('kukkkk');

    // A new judgement in the full group starts the move to the next one. After the last group
    // there is nothing to move to, and the round is not finished by itself.
    await judgeRow(app, 1, 'known');
    await app.pass({ ms: 350 });
    await judgeRows(app, 'kkkk');
    await app.pass({ seconds: 1 });
    expect([isOn(app, 'learn/speed'), shownVerdicts(app)]).toEqual([true, 'kkkk']);
    expect(app.storage.get('speed_auto_next')).toBe(1);
  });

  it('take in a correction of the dictionary, and tell once of a word that has left the book', async () => {
    const { app, server, learner, bookId, entryIds, enter } = await newSpeedStudy();
    await enter();
    await judgeRows(app, 'k');
    const { dictionary } = server.house;
    const entries = entryIds.map((id) => dictionary.entry(id)!);
    dictionary.replace([{ ...entries[0]!, headword: '改めた' }, ...entries.slice(1)]);
    await app.pass({ seconds: 5 });
    // The new headword appears in the open page, and the judgement of its row stays.
    expect([shownWords(app)[0], shownVerdicts(app)]).toEqual(['改めた', 'k-----']);

    await learner.post('/workbook/removeEntry', { workbook_id: bookId, entry_id: entryIds[1] });
    dictionary.replace(entries);
    // Three times the wait that was enough for the correction, and the message still stands there
    // once.
    await app.pass({ seconds: 15 });
    expect(app.phone.toasts).toEqual(['词本内容已变化，已学进度保留，请返回重新进入']);
  });
});

it('the guide comes until the learner asks it not to', async () => {
  const { app, speed } = await newSpeedStudy({ guide_speed: 0 });
  const seen = [];
  // Closing the guide alone lets it come back at the second visit. Asking it to stay away takes
  // effect from the third, where there is nothing left to tap.
  for (const taps of [['知道了'], ['下次不再提醒', '知道了'], []]) {
    await app.restart(speed);
    await app.pass({ ms: 400 });
    seen.push(app.text().includes('不认识的单词将自动收藏！'));
    for (const name of taps) await app.tap(name);
  }
  expect(seen).toEqual([true, true, false]);
});

it('the guide also comes when the words take longer than the settings', async () => {
  const { app, speed } = await newSpeedStudy({ guide_speed: 0 });
  // The answer is held back, so a second passes without words. The guide waits for them and does
  // not appear over an empty page.
  const arrive = app.network.hold('/workbook/speedSessionCreate');
  await app.open(speed);
  await app.pass({ seconds: 1 });
  expect(app.text()).not.toContain('不认识的单词将自动收藏！');
  arrive();
  await app.settle();
  expect(app.text()).toContain('不认识的单词将自动收藏！');
});

it('says so when nobody is logged in, and lets the learner go', async () => {
  const app = await newApp();
  app.storage.remove('token');
  await app.open('/pages/learn/speed');
  expect(app.text()).toContain('请登录后重新进入学习去登录');
  await app.pressBack();
  expect(isOn(app, 'index/index')).toBe(true);
});

it.each(['classic', 'speed'])(
  '%s study without a book leads to the picker, and is left without a question',
  async (mode) => {
    const app = await newApp();
    await app.open(`/pages/learn/${mode}`);
    expect(app.text()).toContain('请先选择词本');
    await app.tap(/^退出/);
    expect(isOn(app, 'index/index')).toBe(true);

    await app.open(`/pages/learn/${mode}`);
    await app.tap('选择词本');
    expect(isOn(app, 'wordbook/select')).toBe(true);
    await app.tap('我知道了');
    // One step back from the picker reaches the home page and not the study page that led there.
    await app.pressBack();
    expect(isOn(app, 'index/index')).toBe(true);
  },
);

describe('a round of picked words', () => {
  it('is one group, shuffled once if the learner wishes so', async () => {
    const { app, server, speed, entryIds, enter, saved } = await newSpeedStudy({ sort_order: 'random' });
    const picked = `${speed}&entry_ids=${entryIds.join('%2C')}`;
    app.storage.set('drillSettings', { shuffle: true, speedAutoCard: false });
    await enter(picked);
    const order = shownWords(app);
    expect(order).not.toEqual(entryIds.map((id) => server.house.dictionary.entry(id)!.headword));
    await app.tap('全部不认识');
    // The stored order is used again. A second shuffle would put the judgements beside other words
    // than before.
    await app.restart(picked);
    expect(shownWords(app)).toEqual(order);
    await app.tap(/^完成$/);
    expect([saved(20), app.address()]).toEqual(['u'.repeat(20), expect.not.stringContaining('task_id')]);
  });

  it('is refused with more than 50 words, with a word of another book, and after a start without an answer', async () => {
    const { app, speed, entryIds, enter } = await newSpeedStudy({ words: 51 });
    await enter(`${speed}&entry_ids=${entryIds}`);
    expect(app.text()).toContain('本轮最多学习 50 个单词');
    await enter(`${speed}&entry_ids=${entryIds[0]},987654321`);
    expect(app.text()).toContain('所选单词已发生变化，请返回重新选择');
    app.network.fail('/workbook/speedSessionCreate');
    await enter(`${speed}&entry_ids=${entryIds[0]}`);
    // After a start whose outcome is unknown the page offers the way back, but no reload.
    expect([app.controls('返回刷词').length, app.controls('重新加载').length]).toEqual([2, 0]);
  });

  it('sends what an earlier version left unconfirmed, under its token', async () => {
    const { app, learner, bookId, speed, entryIds, enter, saved } = await newSpeedStudy();
    app.storage.set(`speed_submit_pending_v3_u${learner.id}_${bookId}_g0`, {
      items: [{ entry_id: entryIds[1], mark_type: 'newword', is_star: 1, familiarity: 0 }],
      client_token: 'older_token',
      group_no: 1,
      workbook_id: bookId,
      restart_generation: 0,
      saved_at: Date.now(),
    });
    await enter(`${speed}&entry_ids=${entryIds.slice(0, 3)}`);
    // The stored item belongs to the second of the three picked words, so the u appears in the
    // second row, and nothing is sent until the learner taps the retry.
    expect([shownVerdicts(app), app.phone.toasts]).toEqual(['-u-', ['检测到未完成保存，点击重试']]);
    await app.tap(/^重试保存$/);
    expect([saved(3), sentTo(app, SUBMIT)]).toMatchObject(['-u-', [{ client_token: 'older_token' }]]);
  });
});
