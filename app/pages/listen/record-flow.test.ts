// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import type { FollowSetting } from '../../../contract/listening';
import { beginTake, drag, endTake, listeningPhone } from './testing';

/** Every line plays once, without a pause, unless the settings say otherwise. */
async function openDialogue(setting?: Partial<FollowSetting>, title = 'お弁当を買う') {
  const phone = await listeningPhone(setting);
  const { id, lines } = phone.titled(title);
  const address = `/pages/listen/record-flow?media_id=${id}`;
  await phone.app.open(address);
  /** The numbers of the lines that were begun, from 1. */
  const begun = () =>
    phone.heard.map(({ from }) => lines.findLastIndex((line) => line.start_ms <= from * 1000 + 1) + 1);
  return { ...phone, lines, address, begun };
}

describe('playing', () => {
  it.each([0.75, 2])('at %sx lets every line be heard whole, and nothing of the next', async (speed) => {
    const { app, heard, lines, begun } = await openDialogue({ speed });
    await app.tap('播放');
    // 48 seconds of media at either speed, so 64 seconds pass at 0.75x and 24 at 2x. That covers
    // all nine lines and the return to the first.
    await app.pass({ seconds: 48 / speed });
    expect(begun().slice(0, 10)).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 1]);
    lines.forEach(({ start_ms, end_ms }, at) => {
      expect(heard[at]!.from * 1000).toBeCloseTo(start_ms);
      expect(heard[at]!.to * 1000).toBeGreaterThanOrEqual(end_ms);
      // The last line has no successor, so nothing bounds its end.
      expect(heard[at]!.to * 1000).toBeLessThan(lines[at + 1]?.start_ms ?? Infinity);
    });
  });

  it('begins as the settings show themselves to a new learner: once, and without a pause', async () => {
    const { app, heard, begun } = await openDialogue();
    await app.tap('播放');
    await app.pass({ seconds: 20 });
    expect(begun().slice(0, 3)).toEqual([1, 2, 3]);
    const [first, second] = heard as [(typeof heard)[0], (typeof heard)[0]];
    // A precision of -2 allows 50 ms either way. The gap between two starts equals the length of
    // the first play, which leaves no room for a silence.
    expect(second.atMs - first.atMs).toBeCloseTo((first.to - first.from) * 1000, -2);
  });

  it('repeats with a silence after each play, of which a pause keeps the rest', async () => {
    const { app, heard, begun } = await openDialogue({ play_count: 3, interval: 4 });
    await app.tap('播放');
    await app.pass({ seconds: 5 });
    await app.tap('暂停');
    await app.pass({ seconds: 60 });
    await app.tap('播放');
    await app.pass({ seconds: 22 });
    expect(begun()).toEqual([1, 1, 1, 2]);
    const [first, second, third] = heard.map(({ atMs }) => atMs) as [number, number, number];
    expect(third - second).toBeCloseTo((heard[1]!.to - heard[1]!.from) * 1000 + 4000, -2);
    // The minute of pause may add only itself: without it the first gap is as long as the second,
    // which is one play plus the 4 seconds of silence.
    expect(second - first - 60_000).toBeCloseTo(third - second, -2);
  });

  it('follows the loop mode, which it remembers for this learner', async () => {
    const { app, begun, address } = await openDialogue({ speed: 2 });
    // The button is found by the mode it shows, and a tap moves on to the next: from list to
    // random here, from random to single further down.
    await app.tap('播放模式：列表循环');
    await app.tap('播放');
    await app.pass({ seconds: 30 });
    const random = begun();
    expect(random.filter((line, at) => line === random[at - 1])).toEqual([]);
    // `% 9 + 1` is the line that list order would bring, 5 after 4 and 1 after 9. At least one
    // step must differ from it, while the check above rules out the same line twice in a row.
    expect(random.some((line, at) => at > 0 && line !== (random[at - 1]! % 9) + 1)).toBe(true);

    await app.tap('播放模式：随机播放');
    await app.pass({ seconds: 20 });
    // Only plays begun after the switch are counted; they must all be of one line.
    expect(new Set(begun().slice(random.length)).size).toBe(1);
    await app.pressBack();
    await app.open(address);
    expect(app.text()).toContain('单句循环');
    // Another learner still gets list mode, which shows that the choice is stored by learner and
    // not by device.
    app.logIn(app.server.learner());
    await app.open(address);
    expect(app.text()).toContain('列表循环');
  });

  it('begins where the track was dragged to, also in the silence after a play', async () => {
    const { app, heard, lines } = await openDialogue({ interval: 9 });
    const { start_ms, end_ms } = lines[1]!;
    await app.tap('はい、お願いします。');
    await drag(app, '[role=slider]', [10, 0], [50, 0]);
    await app.tap('播放');
    await app.pass({ seconds: 3 });
    // By now the first play has ended and the 9 seconds of silence are running. The drag must
    // bring the same sentence back at a quarter, not start the next one.
    await drag(app, '[role=slider]', [25, 0]);
    await app.pass({ seconds: 1 });
    expect(heard.map(({ from }) => (from * 1000 - start_ms) / (end_ms - start_ms))).toEqual([
      expect.closeTo(0.5),
      expect.closeTo(0.25),
    ]);
  });

  it('says so when the sound fails, and plays at the next tap', async () => {
    const { app, broken, begun } = await openDialogue();
    // Sounds whose address contains this text fail until it is popped again.
    broken.push('.mp3');
    await app.tap('播放');
    await app.pass({ seconds: 1 });
    expect(app.phone.toasts).toEqual(['音频播放失败，请重试']);
    broken.pop();
    await app.tap('播放');
    await app.pass({ seconds: 1 });
    expect(begun()).toEqual([1]);
  });

  it('pauses under the settings, and takes them over on return', async () => {
    const { app, heard } = await openDialogue();
    await app.tap(/^显示设置/);
    await app.tap('隐藏中文');
    await app.tap('播放');
    await app.pass({ seconds: 1 });
    await app.tap('跟读设置');
    await app.tap('2.0x');
    await app.tap('隐藏罗马音');
    // Long enough for several lines to play if the sound went on under the settings; `heard[1]`
    // below shows that none did.
    await app.pass({ seconds: 9 });
    await app.pressBack();
    expect(app.text()).toContain('[ irasshaimase obentou wa atatamemasuka ]');
    await app.tap(/^显示设置/);
    expect(app.controls('隐藏中文')[0]!.getAttribute('aria-checked')).toBe('false');
    await app.tap('播放');
    await app.pass({ seconds: 0.3 });
    // Starting where the first play ended means that it was resumed. Covering 0.5 seconds of media
    // within 0.3 seconds is possible only at the new speed.
    expect(heard[1]).toMatchObject({ from: heard[0]!.to, to: heard[0]!.to + 0.5 });
  });
});

describe('a take', () => {
  it('is recorded over the turned-down sound, stays with its sentence, and goes with the page', async () => {
    const { app, heard, removed } = await openDialogue();
    await beginTake(app, '开始跟读录音');
    await app.tap('播放');
    await app.pass({ seconds: 5 });
    // Two plays were heard, so the dialogue has moved on to the second sentence while the take was
    // running.
    expect(heard.map(({ volume }) => volume)).toEqual([0.7, 0.7]);
    await endTake(app, '停止跟读录音', 'temp:first');
    expect(app.phone.sounds[0]!.volume).toBe(1);
    // The take belongs to the first sentence, which is no longer the current one.
    expect(app.text()).not.toContain('我的录音');

    await app.tap('いらっしゃいませ。お弁当');
    await app.tap('展开录音操作');
    await beginTake(app, '重新录制当前句');
    await endTake(app, '停止跟读录音', 'temp:second');
    // Recording a sentence again deletes the file of its earlier take.
    expect(removed).toEqual(['temp:first']);
    await app.tap('播放');
    await app.tap('播放第1句录音');
    await app.pass({ seconds: 1 });
    await app.tap('暂停第1句录音');
    await app.tap('播放第1句录音');
    await app.pass({ seconds: 5 });
    // The take was paused at 0.75 and ran on to its end at 2. As these are the last two sounds,
    // the dialogue did not start again by itself afterwards.
    expect(heard.slice(-2).map(({ src, to }) => [src, to])).toEqual([
      ['temp:second', 0.75],
      ['temp:second', 2],
    ]);

    // Leaves the page in the middle of a take: the recorder has to let go, every sound has to be
    // destroyed, and the kept file has to be deleted without an upload.
    await beginTake(app, '开始跟读录音');
    await app.pressBack();
    expect(removed).toEqual(['temp:first', 'temp:second']);
    expect(app.phone.recorder.take).toBeNull();
    expect(app.phone.sounds.filter(({ destroyed }) => !destroyed)).toEqual([]);
    expect(app.phone.uploads).toEqual([]);
  });

  it('ends with a word when the microphone is refused, and without one when it is called off', async () => {
    const { app, removed } = await openDialogue();
    const { recorder, toasts } = app.phone;
    await app.tap('开始跟读录音');
    recorder.fire('error', { errMsg: 'start:fail auth deny' });
    await app.settle();

    await app.tap('开始跟读录音');
    await app.tap('取消录音启动');
    await app.tap('开始跟读录音');
    recorder.fire('error', { errMsg: 'stop:fail not recording' });

    await beginTake(app, '开始跟读录音');
    await app.setForeground(false);
    // The recorder delivers its file only after the app has gone to the background; that file is
    // deleted instead of becoming a take.
    recorder.fire('stop', { tempFilePath: 'temp:late', durationMs: 900 });
    await app.setForeground(true);
    // Four attempts have ended early, but only two toasts are expected: calling off a start is not
    // reported as a failure.
    expect(toasts).toEqual(['录音失败，请重试', '无法启动录音']);
    expect(removed).toEqual(['temp:late']);

    // A normal take still works after all these broken ones.
    await beginTake(app, '开始跟读录音');
    await endTake(app, '停止跟读录音', 'temp:good');
    expect(app.text()).toContain('我的录音 00:02');
  });
});

describe('a tapped word', () => {
  const sheet = (app: { root(): HTMLElement }) => app.root().querySelector('[role=dialog]')!.textContent;

  it('is looked up whole', async () => {
    const { app } = await openDialogue();
    await app.tap(/^温めますか$/);
    expect(sheet(app)).toMatch(/温めますか（あたためますか）.*加热.*便当要加热吗？/);
  });

  // Each row gives the dialogue, the index of the line from 0, the word to tap and what the card
  // must show. An inflected form leads to its dictionary form, the particle は must not bring up
  // the tooth (牙), 方 is read かた here, and よう has no entry and so cannot be added.
  it.each([
    ['お弁当を買う', 5, /^忘れました$/, /忘れる（わすれる）/],
    ['お弁当を買う', 0, /^は$/, /^.*は（は）(?!.*牙)/],
    ['見つからない本', 5, /^方$/, /方（かた）/],
    ['見つからない本', 7, /^よう$/, /よう 释义 没有单独的词条，意思请看整句所在原句.*暂无词条，无法加入$/],
  ])('is the one that is meant in %s', async (title, line, token, card) => {
    const { app, lines } = await openDialogue(undefined, title);
    await app.tap(lines[line]!.jp);
    await app.tap(token);
    expect(sheet(app)).toMatch(card);
  });

  it('is reached by the arrows from the one stop of its sentence, and marks are none', async () => {
    const { app } = await openDialogue();
    // Asked anew on every use, because each arrow key moves the single tab stop to another button.
    const stops = () =>
      [...app.root().querySelectorAll<HTMLElement>('[lang=ja] button')].filter((one) => one.tabIndex === 0);
    const words = () => stops().map((one) => one.getAttribute('aria-label'));
    expect(words()).toEqual(['いらっしゃいませ']);
    stops()[0]!.focus();
    // Two steps right, one left and one right end two words further on: お弁当, は, お弁当, は. The mark 。
    // between the first two words is stepped over.
    for (const key of ['ArrowRight', 'ArrowRight', 'ArrowLeft', 'ArrowRight']) {
      stops()[0]!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    }
    expect(words()).toEqual(['は']);
    expect(app.controls(/^。$/)).toEqual([]);
  });

  it('is added once, and never taken out again', async () => {
    const { app } = await openDialogue();
    const kept = async () => (await app.learner.get<{ list: unknown[] }>('/dict_entry/myFavorites')).data.list;
    await app.tap(/^お弁当$/);
    // Clicked without waiting, so that the tap on the next line comes while the first request may
    // still be running.
    app.controls('加入生词本')[0]!.click();
    await app.tap('加入生词本');
    expect([app.phone.toasts, (await kept()).length]).toEqual([['已加入生词本'], 1]);

    await app.pressBack();
    await app.tap(/^お弁当$/);
    expect(app.controls('加入生词本')).toEqual([]);
    await app.pressBack();
    // Without the folders the sheet offers the button again for a word that is already kept.
    // Adding it then says so and leaves a single entry.
    app.network.fail('/favorite/wordFolders', 'request-lost');
    await app.tap(/^お弁当$/);
    await app.tap('加入生词本');
    expect([app.phone.toasts.at(-1), (await kept()).length]).toEqual(['已在生词本', 1]);
  });

  it('is not said to be kept when the login has ended', async () => {
    const { app } = await openDialogue();
    await app.tap(/^お弁当$/);
    // The session is ended on the server directly, so the page learns of it only from the answer
    // to its next request.
    await app.learner.post('/user/logout');
    await app.tap('加入生词本');
    expect(app.phone.toasts).toEqual(['请先登录']);
  });
});

it('tells an address without a dialogue from a dialogue that could not be had', async () => {
  const { app, titled } = await listeningPhone();
  // A lone % is not valid percent-encoding, and the page must open all the same.
  await app.open('/pages/listen/record-flow?topic_id=3&title=%');
  expect(app.text()).toMatch(/1 \/ 0.*暂无对话内容/);
  await app.tap('播放');
  await app.open('/pages/listen/record-flow?media_id=999');
  // The one toast comes from tapping play without any sound; the missing medium is reported in the
  // page itself.
  expect([app.phone.toasts, app.text()]).toEqual([['暂无参考音频'], expect.stringContaining('该内容不存在或已下架')]);

  app.network.fail('/listen/videoDetail', 'request-lost');
  // The medium can also be named by `id`, and a lost request can be repeated from the page.
  await app.open(`/pages/listen/record-flow?id=${titled('お金を払う').id}`);
  await app.tap('重新加载');
  expect(app.text()).toContain('来訪者（来访者）');
});
