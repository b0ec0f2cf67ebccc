// @vitest-environment happy-dom
import { describe, expect, it, vi } from 'vitest';
import type { EntryDetailRecord } from '../../../../contract/dictionary';
import { granted } from '../../../../server/learning/testing';
import type { TestLearner } from '../../../../server/testing';
import type { TestApp } from '../../../testing/openApp';
import { alterTask, isOn, newStudy, sentTo, shownEntryId } from '../../../testing/study';

const STARRED = '已收藏，点击取消收藏，长按更改收藏夹';
const DETAIL = /dict\/entries\/id/;

/**
 * The entries whose words were spoken, in order, read from the sound's URL. A URL without
 * `entry_id` gives `NaN`.
 */
const spokenIds = ({ phone }: TestApp) => phone.sounds.map(({ src }) => Number(/entry_id=(\d+)/.exec(src)?.[1]));

describe('a card', () => {
  it('still has the sounds of its group’s questions at hand after it was looked up for corrections', async () => {
    const { app, classic } = await newStudy();
    const { http, files } = app.phone.platform;
    const copies = new Set<string>();
    // Stands in for the disk: a download adds its URL and `remove` below deletes it, so `copies`
    // holds what is there at the moment, not what was ever fetched.
    vi.spyOn(http, 'download').mockImplementation(({ url }) => {
      copies.add(url);
      return { result: Promise.resolve({ statusCode: 200, tempFilePath: url }), abort() {}, onProgress() {} };
    });
    vi.spyOn(files, 'info').mockResolvedValue({ size: 1000 } as Awaited<ReturnType<typeof files.info>>);
    vi.spyOn(files, 'remove').mockImplementation(async (path) => void copies.delete(path));
    await app.open(classic);
    await app.pass({ seconds: 1 });
    const atFirst = [...copies];
    expect(atFirst).not.toEqual([]);
    await app.pass({ seconds: 6 });
    // Taking in the looked-up entry empties the cache of prefetched audio and has the group
    // prepared again. The first four sounds must be there after that, whether kept or fetched
    // anew.
    expect([...copies]).toEqual(expect.arrayContaining(atFirst.slice(0, 4)));
  });

  it('is spoken once for each showing, as the drill settings say', async () => {
    const { app, classic, entryIds, learner } = await newStudy();
    const { entry, senses } = (await learner.get<EntryDetailRecord>(`/dict/entries/id/${entryIds[0]}`)).data;
    app.storage.set('drillSettings', { audioSpeed: 0.75, showRomaji: false });
    await app.open(classic);
    expect(app.text()).toMatch(new RegExp(`${entry.headword}.*${entry.kana}.*中文释义\\s*${senses[0]?.zh_gloss}`));
    expect(app.text()).not.toContain(entry.romaji);
    await app.tap('下一词');
    await app.tap('上一词');
    // Going back to the first card is a new showing, so its word is heard a second time.
    expect(spokenIds(app)).toEqual([entryIds[0], entryIds[1], entryIds[0]]);
    const next = (await learner.get<EntryDetailRecord>(`/dict/entries/id/${entryIds[1]}`)).data.entry;
    expect(app.phone.announced).toEqual([entry.headword, next.headword, entry.headword]);
    // Gives `false` for a paused sound and the speed for one that plays: the first two were
    // stopped by their successors, the third runs at 0.75.
    expect(app.phone.sounds.map(({ paused, playbackRate }) => !paused && playbackRate)).toEqual([false, false, 0.75]);

    await app.tap('更多');
    // Changed while another page is on top. Coming back shows the card again, which would add a
    // fourth sound if the old setting still held.
    app.storage.set('drillSettings', { autoPlay: false });
    await app.pressBack();
    expect(app.phone.sounds.map(({ paused }) => paused)).toEqual([true, true, true]);
  });

  it('tells of a sound that fails, but not of a browser that wants a tap first', async () => {
    const { app, classic } = await newStudy();
    await app.open(classic);
    app.phone.sounds[0]!.fire('error', { errCode: 10001, errMsg: 'play:fail the browser wants a tap first' });
    await app.pass({ seconds: 15 });
    // Still one sound and no message after 15 seconds: this error is neither retried nor told, as
    // autoplay was merely refused.
    expect([app.phone.sounds.length, app.phone.toasts]).toEqual([1, []]);
    await app.tap('播放例句');
    // The test fires no event for the example's sound; the waiting alone must end in the message.
    await app.pass({ seconds: 25 });
    expect(app.phone.toasts).toEqual(['音频加载失败，请点击重试']);
  });

  it('takes in a correction without cutting its sound or saying it again', async () => {
    const { app, classic, entryIds, learner } = await newStudy();
    const path = `/dict/entries/id/${entryIds[0]}`;
    await app.open(classic);
    // The sound has to be running before the correction comes, or there would be nothing to cut.
    app.phone.sounds[0]!.fire('play');
    // The same entry with other senses. Its id stays, and by the id a player judges whether its
    // card is still shown.
    app.phone.answer(path, { ...(await learner.get<object>(path)).data, senses: [{ zh_gloss: '改过的释义' }] });
    await app.pass({ seconds: 5 });
    expect(app.text()).toContain('改过的释义');
    // A single `false` proves both: the sound was not paused, and no second one was made.
    expect(app.phone.sounds.map(({ paused }) => paused)).toEqual([false]);
  });

  it('of a task is fetched ahead, and is never replaced by a bare word', async () => {
    const study = await newStudy();
    const { app, entryIds } = study;
    // Without the details that come with the task, each card has to be fetched by a request of its
    // own.
    alterTask(study, () => ({ classic_initial_data: undefined }));
    await app.open(study.classic);
    await app.pass({ ms: 10 });
    app.network.offline = true;
    // The second and third card were fetched before the network went, so they open offline.
    for (const id of entryIds.slice(1, 3)) {
      await app.tap('下一词');
      expect(shownEntryId(app)).toBe(id);
    }
    // The fourth was not fetched ahead. In a task it must give an error, since a bare word would
    // hide the meaning that is asked for later.
    await app.tap('下一词');
    expect(app.text()).toContain('词条详情加载失败，请重新加载');
    app.network.mend();
    await app.tap('重新加载');
    expect(shownEntryId(app)).toBe(entryIds[3]);
  });

  it('of a list is shown by its word when it cannot be had, and does not wait for ever past midnight', async () => {
    const { app, classic, entryIds } = await newStudy();
    // With `entry_ids` the round is a list and no task, so a failed detail falls back to a card
    // that has only the word.
    app.network.fail(DETAIL);
    await app.open(`${classic}&entry_ids=${entryIds.join()}`);
    expect([shownEntryId(app), app.text().includes('暂无释义')]).toEqual([entryIds[0], true]);

    const arrive = app.network.hold(DETAIL);
    await app.tap('下一词');
    // The answer now belongs to another day. `loadDetail` must drop it, yet end the waiting with a
    // notice from which the card can be loaded again.
    app.skip({ days: 1 });
    arrive();
    await app.settle();
    await app.tap('重新加载');
    expect(shownEntryId(app)).toBe(entryIds[1]);
  });
});

describe('the star', () => {
  it('follows the server, also for a card that came with the task', async () => {
    const { app, classic, entryIds, learner } = await newStudy();
    // Starred directly on the server, before the app is opened, so the app has to learn of it from
    // there.
    await learner.post('/favorite/toggle', { entry_id: entryIds[0] });
    await app.open(classic);
    await app.tap(STARRED);
    expect(app.phone.toasts).toEqual(['已取消收藏']);

    await app.tap('收藏单词');
    expect(app.text()).toContain('已收藏至最近收藏夹');
    await app.tap('更改收藏夹');
    expect(app.address()).toBe(`/pages/wordbook/folder-picker?entry_id=${entryIds[0]}`);
  });

  it('marks its own card when the learner has moved on', async () => {
    const { app, classic } = await newStudy();
    await app.open(classic);
    const arrive = app.network.hold('/favorite/toggle');
    await app.tap('收藏单词');
    await app.tap('下一词');
    arrive();
    await app.settle();
    // The answer is for the first card, while the second is shown: neither the star nor the note
    // may appear here.
    expect([app.controls(STARRED).length, app.text().includes('已收藏至')]).toEqual([0, false]);
    await app.tap('上一词');
    expect(app.controls(STARRED)).toHaveLength(1);

    // Taking the star away uses this path. When it fails, the card must keep its star.
    app.network.fail('/favorite/setFolders');
    await app.tap(STARRED);
    expect([app.phone.toasts, app.controls(STARRED).length]).toEqual([['收藏操作失败，请重试'], 1]);
  });

  it('opens the folders on a long press, whose end is no tap', async () => {
    const { app, classic } = await newStudy();
    await app.open(classic);
    const [star] = app.controls('收藏单词');
    star!.dispatchEvent(new PointerEvent('pointerdown', { button: 0 }));
    await app.pass({ ms: 600 });
    // The click that a browser sends when the finger is lifted. After a long press it must not
    // toggle the star as well.
    star!.click();
    expect([isOn(app, 'wordbook/folder-picker'), app.phone.asked('/favorite/toggle')]).toEqual([true, []]);
  });
});

describe('a round for a team', () => {
  const SAVE = '/workbook/batchSaveEntryState';
  const REPORT = '/team/progressAdd';

  // Taps "下一词" `last - 1` times: with 3 the learner stands on the third card with two words
  // passed, with the default on the seventh with six.
  async function atLastCard(last = 7) {
    const study = await newStudy({ words: 7 });
    const terms = { mode: 'daily_words', daily_target: 10, max_members: 5, duration_days: 7, is_public: 1 };
    const { team } = granted(
      await study.learner.post<{ team: { id: number } }>('/team/create', { name: '早读', icon: '📖', ...terms }),
    );
    const round = `/pages/learn/classic?team_id=${team.id}`;
    await study.app.open(round);
    for (let card = 1; card < last; card += 1) await study.app.tap('下一词');
    const { db, teamProgress } = study.server.house;
    // Both counts are read from the server's own data, so they tell what was really saved and not
    // what the page believes.
    const learned = () => db.prepare('SELECT count(*) FROM learned_word').pluck().get();
    const credited = () => teamProgress.members(team.id, terms.daily_target)[0]!.done_words;
    return { ...study, round, learned, credited };
  }

  it('has no exercise, and credits the team once however often "完成" is tapped', async () => {
    const { app, learned, credited } = await atLastCard();
    const [done] = app.controls('完成');
    // Two clicks in a row, with no time for the page to render or answer between them; the lock on
    // `finishing` has to absorb the second.
    done!.click();
    done!.click();
    await app.settle();
    expect([sentTo(app, REPORT).length, learned(), credited()]).toEqual([1, 7, 7]);
    expect(app.text()).toMatch(/学习完成！.*7 \/ 7/);
  });

  it('stays on its last card until the server has the words, but does not wait for the report', async () => {
    const { app, learned, credited } = await atLastCard();
    app.network.fail(SAVE, 'request-lost', 2);
    app.network.fail(REPORT);
    await app.tap('完成');
    // The seventh word is still unsent, so `finishLearn` returns before the report and the page
    // stays. Only six words are saved.
    expect([isOn(app, 'learn/classic'), learned()]).toEqual([true, 6]);
    await app.tap('完成');
    expect([isOn(app, 'learn/finish'), learned(), credited()]).toEqual([true, 7, 7]);
  });

  it.each<[string, Parameters<TestLearner['post']>, refusal: string]>([
    ['team', ['/team/leave', { team_id: 1 }], '你还不是该小队的成员'],
    ['book', ['/workbook/deleteCustom', {}], '当前词本暂不可用，请重新选择词本'],
  ])('ends although its %s is gone by now, and says so', async (_what, [path, fields], refusal) => {
    const { app, learner, bookId } = await atLastCard();
    // The book exists only once the round is set up, so its id cannot stand in the table above and
    // is added here.
    granted(await learner.post(path, { ...fields, workbook_id: bookId }));
    await app.tap('完成');
    // Unlike a lost request, a refusal does not hold the learner on the last card: trying again
    // could not help. It is told once.
    expect([isOn(app, 'learn/finish'), app.phone.toasts]).toEqual([true, [refusal]]);
  });

  it('loses no word when the app is closed without a network', async () => {
    const { app, round, credited } = await atLastCard(3);
    expect(credited()).toBe(2);
    app.network.offline = true;
    await app.tap('下一词');
    await app.tap('下一词');
    // The third and fourth word were passed offline. They must outlive the restart on the device
    // and be sent when the round is opened again, which makes 2 + 2 = 4.
    await app.restart('/pages/index/index');
    app.network.mend();
    await app.open(round);
    await app.pressBack();
    expect(credited()).toBe(4);
  });

  it('counts no word again on a later day that was sent after the learner had left', async () => {
    const { app, round, credited } = await atLastCard(3);
    // Holds the save of the third word, so that its answer comes only after the page has been
    // left.
    const arrive = app.network.hold(SAVE);
    await app.tap('下一词');
    await app.pressBack();
    arrive();
    await app.settle();
    expect(credited()).toBe(3);
    app.skip({ days: 1 });
    await app.open(round);
    await app.pressBack();
    // The team's count starts anew each day. Had the third word still been kept as unsent, opening
    // the round would credit it to the new day.
    expect(credited()).toBe(0);
  });

  it('reports what was seen when the learner leaves', async () => {
    const { app, credited } = await atLastCard();
    await app.tap('退出学习');
    await app.tap('确定');
    // Six and not seven: the card on show has not been passed yet.
    expect([app.address(), credited()]).toEqual(['/pages/index/index', 6]);
  });

  it('does so, too, when the learner leaves by the back key', async () => {
    const { app, credited } = await atLastCard();
    // The back key asks for no confirmation here, and the same six words must still reach the
    // team.
    await app.pressBack();
    expect([isOn(app, 'learn/classic'), credited()]).toEqual([false, 6]);
  });
});
