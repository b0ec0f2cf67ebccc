// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { openApp, type TestApp } from '../../testing/openApp';
import { beginTake, drag, endTake, listeningPhone, watching } from './testing';

/**
 * The label counts sentences from 1 and gives a single number when A and B are in the same one.
 * Without a stretch there is no match, so this is undefined.
 */
const chosen = (app: TestApp) => /已选第 (\S+) 句/.exec(app.text())?.[1];

/**
 * The order of the taps matters: the first moves A, those after it move B. From 1–3, a tap on 5
 * leaves 5 alone, as A has passed B, and a tap on 7 then gives 5–7.
 */
async function choose(app: TestApp, ...lines: number[]) {
  for (const line of lines) await app.tap(new RegExp(`^第 ${line} 句，`));
}

async function record(app: TestApp, path: string) {
  await beginTake(app, '开始跟读录音');
  await endTake(app, '停止跟读录音', path, 65_400);
}

describe('the loop', () => {
  it.each([
    ['at 1x', undefined, 0, 4],
    ['at 2x up to the last line', undefined, 3, 12],
    ['at 0.75x up to the last line', undefined, 4, 12],
    ['of a sound', 'お弁当を買う', 0, 9],
  ])('runs twenty times %s, each time from A to B', async (_name, title, speedTaps, last) => {
    const { app, heard, times } = await watching('loop', { title });
    for (let tap = 0; tap < speedTaps; tap += 1) await app.tap(/^倍速/);
    await choose(app, last, last);
    await app.tap('播放');
    const { start, end } = times[last - 1]!;
    // The number of taps is also the place of the speed in this array. The time covers 21 passes
    // with 0.26 s to spare for each: a line of 4 s at 2x gets 21 × 2.26 = 47.46 s.
    await app.pass({ seconds: 21 * ((end - start) / [1, 1.25, 1.5, 2, 0.75][speedTaps]! + 0.26) });
    expect(heard.length).toBeGreaterThan(20);
    // The last pass may be cut off when the time is up, so it is left out. The others must begin
    // exactly at A and may overrun B by half a second at most.
    for (const { from, to } of heard.slice(0, -1))
      expect([from, to >= end, to <= end + 0.5]).toEqual([start, true, true]);
  });

  it('lights each word in turn, but no mark, and none while paused', async () => {
    const { app, media, times } = await watching('loop');
    const lit = () => app.root().querySelector('[id^=ab-token][aria-current]')?.id;
    const seen = new Set<string | undefined>();
    await app.tap('播放');
    // The set keeps the order of first sight and drops repeats, so steps of 32 ms yield the order
    // of the words. One lit for less than a step could be missed.
    for (let ms = 0; ms < times[0]!.end * 1000; ms += 32) {
      await app.pass({ ms: 32 });
      seen.add(lit());
    }
    const { words } = media.lines[0]!;
    // Marks are left out but still count in `at`: the word after a comma at 2 is expected as
    // ab-token-0-3.
    const ids = words.flatMap(({ text }, at) => (/[、。]/.test(text) ? [] : `ab-token-0-${at}`));
    expect([...seen].filter(Boolean)).toEqual(ids);
    await app.pass({ seconds: 1 });
    await app.tap('暂停');
    expect(lit()).toBeUndefined();
  });

  it('plays to the end when it is switched off, and from a whole second on Android', async () => {
    const { app, heard, times, media } = await watching('loop', { system: 'Android' });
    await choose(app, 10);
    await app.tap(/^循环播放/);
    await app.tap('播放');
    await app.pass({ seconds: 30 });
    // A single entry means that nothing sent the player back. On Android it starts at the whole
    // second below: a line at 31.6 s is heard from 31.
    expect(heard).toMatchObject([{ from: Math.floor(times[9]!.start), to: media.duration_ms / 1000 }]);
  });

  it('goes on after a jump to the very end in full screen', async () => {
    const { app, heard, times, video } = await watching('loop');
    await choose(app, 2, 4);
    await app.tap('播放');
    await app.pass({ seconds: times[3]!.end - times[1]!.start + 1 });
    await app.tap('全屏播放');
    video().sound.seek(video().sound.duration - 0.01);
    await app.pass({ seconds: 2 });
    expect(heard.map(({ from }) => from).slice(-2)).toEqual([
      expect.closeTo(video().sound.duration - 0.01),
      times[1]!.start,
    ]);
  });

  it('stays paused by the system’s controls, also when they jump ahead', async () => {
    const { app, video } = await watching('loop');
    await app.tap('播放');
    await app.pass({ seconds: 1 });
    await app.tap('全屏播放');
    const { sound } = video();
    // Paused and moved on the player itself, past the page's own buttons. The jump of 1 s looks
    // like progress to the page but must not set the loop going.
    sound.pause();
    sound.seek(sound.currentTime + 1);
    await app.pass({ seconds: 1 });
    await app.pressBack();
    expect([sound.paused, app.controls('暂停').length]).toEqual([true, 0]);
  });

  it('keeps its speed over a retry', async () => {
    const { app, video, heard, times } = await watching('loop');
    await app.tap(/^倍速/);
    video().fire('error', { errMsg: 'network' });
    await app.settle();
    await app.tap('重试加载音视频');
    await app.pass({ seconds: 1 });
    expect([video().sound.playbackRate, heard.at(-1)!.from]).toEqual([1.25, times[0]!.start]);
  });
});

describe('the stretch', () => {
  it('is chosen by taps and handles, and is there on another device but not for another learner', async () => {
    const { app, address } = await watching('loop');
    expect(chosen(app)).toBe('1–3');
    await choose(app, 5, 7);
    expect(chosen(app)).toBe('5–7');
    // happy-dom does no layout, so the track gets a width of 100 by hand. `clientX` then reads as
    // a percentage, and 100 is the end of the last line.
    app.root().querySelector('#ab-track')!.getBoundingClientRect = () => new DOMRect(0, 0, 100, 4);
    await drag(app, '#ab-handle-b', [60, 0], [100, 0]);
    expect(chosen(app)).toBe('5–12');
    await record(app, 'take.mp3');

    // The same learner and server, but a phone of its own: the stretch comes from the server,
    // while the take stayed on the first phone.
    const second = await openApp(address, { server: app.server, learner: app.learner });
    await second.tap('我的录音');
    expect([chosen(second), second.text().includes('暂无录音存档')]).toEqual(['5–12', true]);
    app.logIn(app.server.learner());
    await app.restart(address);
    await app.tap('我的录音');
    expect([chosen(app), app.text().includes('暂无录音存档')]).toEqual(['1–3', true]);
  });

  it('is saved in the order of the edits, over a late answer, and again after a failure', async () => {
    const { app, media } = await watching('loop', {
      async prepare(app, { id }) {
        await app.learner.post('/listen/abSetting', { media_id: id, a_ms: 30_000, b_ms: 40_000 });
        // Holds up the answer with the old stretch of 30–40 s, which must not overwrite the edits
        // made meanwhile.
        app.network.fail('/listen/abSetting', { delayMs: 3000 });
      },
    });
    const savedEnd = async () =>
      (await app.learner.get<{ b_ms: number }>('/listen/abSetting', { media_id: media.id })).data.b_ms;
    // The save of the first tap is slow. If the second did not wait for it, the server could end
    // up with the older stretch.
    app.network.fail('/listen/abSetting', { delayMs: 2000 });
    await choose(app, 2, 6);
    await app.pass({ seconds: 5 });
    expect([chosen(app), await savedEnd()]).toEqual(['2–6', media.lines[5]!.end_ms]);

    app.network.fail('/listen/abSetting', 'request-lost');
    await choose(app, 8);
    expect([chosen(app), app.phone.toasts.at(-1)]).toEqual(['2–8', 'AB 片段保存失败，请重试']);
    await app.tap('重置');
    expect([chosen(app), await savedEnd()]).toEqual(['1–3', media.lines[2]!.end_ms]);
  });

  it('comes back when a drag is called off, and cannot be changed during a take', async () => {
    const { app } = await watching('loop');
    app.root().querySelector('#ab-track')!.getBoundingClientRect = () => new DOMRect(0, 0, 100, 4);
    const finger = async (type: string) => {
      app
        .root()
        .querySelector('#ab-handle-b')!
        .dispatchEvent(new PointerEvent(type, { clientX: 100 }));
      await app.settle();
    };
    await finger('pointerdown');
    expect(chosen(app)).toBe('1–12');
    await finger('pointercancel');
    await beginTake(app, '开始跟读录音');
    await choose(app, 6);
    expect([chosen(app), app.phone.toasts]).toEqual(['1–3', ['请先停止跟读再调整选段']]);
    expect(app.phone.asked('/listen/abSetting').map(({ method }) => method)).not.toContain('POST');
  });
});

describe('takes', () => {
  it('outlive a reload, pause the loop while they play, and are deleted with their file', async () => {
    const { app, address, heard, removed, video } = await watching('loop');
    await record(app, 'one.mp3');
    await record(app, 'two.mp3');
    await app.restart(address);
    await app.tap('播放');
    await app.tap('我的录音');
    // Numbers count up from the oldest take, so 1 is one.mp3 although two.mp3 stands on top.
    await app.tap('播放录音 1');
    await app.pass({ seconds: 1 });
    expect([heard.at(-1)!.src, video().sound.paused]).toEqual(['_doc/one.mp3', true]);
    expect(app.text()).toMatch(/我的录音 \(2\).*录音 2.* · 1:05/);
    await app.tap('删除录音 1');
    await app.tap('删除');
    await app.restart(address);
    await app.tap('我的录音');
    expect([removed, app.controls('播放录音').length]).toEqual([['_doc/one.mp3'], 1]);
  });

  it('are kept for the visit when the storage is full, and then leave no file', async () => {
    const { app, removed } = await watching('loop');
    app.phone.storageFull = true;
    await record(app, 'one.mp3');
    // The file stays while the page is open, since it can still be played. No stored row leads to
    // it, so closing the page removes it.
    expect([app.phone.toasts, removed]).toEqual([['录音可回放，未能保存到本机'], []]);
    await app.pressBack();
    expect(removed).toEqual(['_doc/one.mp3']);
  });

  it.each([
    ['is stored', false],
    ['is removed when somebody else has logged in', true],
  ])('whose page closes while the file is kept: it %s', async (_name, changesLearner) => {
    const { app, removed, media } = await watching('loop');
    let finish = (_path: string): void => {};
    // Keeping the file hangs until `finish` is called, so that the page can close, and the learner
    // change, in the middle of the save.
    app.phone.platform.files.keep = () => new Promise((resolve) => (finish = resolve));
    await record(app, 'one.mp3');
    await app.pressBack();
    if (changesLearner) app.logIn(app.server.learner());
    finish('_doc/one.mp3');
    await app.settle();
    const stored = app.storage.get(`ab_recordings_u${app.learner.id}_m${media.id}`);
    expect({ stored, removed }).toMatchObject(
      changesLearner
        ? { stored: undefined, removed: ['_doc/one.mp3'] }
        : { stored: [{ audio_url: '_doc/one.mp3' }], removed: [] },
    );
  });

  it('of the server stand last, with their scores, and stay when they cannot be deleted', async () => {
    const list = [{ id: 4, audio_url: 'x.mp3', overall_score: 77.5, time_text: '昨天' }];
    const { app } = await watching('loop', { prepare: (app) => app.phone.answer('/listen/recordings', { list }) });
    await record(app, 'one.mp3');
    await app.tap('我的录音');
    // Number 1 is the server's row here, since the local take stands above it as number 2.
    await app.tap('删除录音 1');
    await app.tap('删除');
    expect(app.phone.toasts.at(-1)).toBe('删除失败');
    expect(app.text()).toMatch(/录音 2.*录音 1 昨天 ?78分/);
  });
});

// The `%` in the last address is not followed by two hex digits, so decoding it as a URI component
// throws. The page must open all the same.
it.each([
  ['', '视频参数缺失，请返回重新进入'],
  ['?id=999', '音视频详情加载失败，请检查网络后重试'],
  ['?media_id=999&audio_url=100%', '纯音频 A/B 跟读'],
])('opened as "%s" it says %s', async (query, text) => {
  const { app } = await listeningPhone();
  await app.open(`/pages/listen/loop${query}`);
  expect(app.text()).toContain(text);
  expect(app.text()).toContain('请选择台词');
});
