// @vitest-environment happy-dom
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { refuse, succeed } from '../../../platform/fake/fakePlatform';
import type { TestApp } from '../../testing/openApp';
import { beginTake, drag, endTake, listeningPhone, watching } from './testing';

/**
 * The id counts from zero, so 'sub-2' is the third line. It is undefined while no line is marked.
 */
const currentLine = (app: TestApp) => app.root().querySelector('li[aria-current]')?.id;
/**
 * Judged by the button that unfolds the panel, which is there only while the panel is folded.
 */
const isFolded = (app: TestApp) => app.controls('展开完整播放器').length > 0;
/**
 * The element stays in the page without a cover too; its height is then 0px, so tests compare the
 * height and not its presence.
 */
const band = (app: TestApp) => app.root().querySelector<HTMLElement>('[data-subtitle-cover]')!.style;

/**
 * The take goes to whichever line is current, and lasts the 2400 ms that endTake assumes. An empty
 * path stands for a recorder that made no file.
 */
async function record(app: TestApp, path: string) {
  await beginTake(app, '开始跟读录音');
  await endTake(app, '停止跟读录音', path);
}

describe('playing', () => {
  it('follows line and word to the end, and leaves the video in the history', async () => {
    const { app, times, heard, media } = await watching('video');
    await app.tap('播放');
    await app.pass({ seconds: times[2]!.start + 1 });
    expect([currentLine(app), isFolded(app)]).toEqual(['sub-2', true]);
    expect(app.root().querySelectorAll('#sub-2 button[aria-current]')).toHaveLength(1);

    // More than the rest of the media. A single entry from 0 to the full duration then proves that
    // no seek or pause broke the sound up on the way.
    await app.pass({ seconds: 60 });
    expect(heard).toMatchObject([{ from: 0, to: media.duration_ms / 1000 }]);
    expect([isFolded(app), app.controls('播放').length]).toEqual([false, 1]);
    await app.open('/pages/listen/history');
    await app.tap(media.title);
    expect(app.address()).toContain(`/pages/listen/video?id=${media.id}`);
  });

  // The number is how often the speed button is tapped from normal speed: one tap gives 1.25,
  // three give 2, and the fourth wraps round to 0.75.
  it.each([
    ['a video', undefined, 0],
    ['a video at 2x', undefined, 3],
    ['a video at 0.75x', undefined, 4],
    ['a sound', 'お弁当を買う', 0],
  ])('repeats a line of %s whole, and nothing of the next', async (_name, title, speedTaps) => {
    const { app, times, heard, address } = await watching('video', { title });
    for (let tap = 0; tap < speedTaps; tap += 1) await app.tap(/^倍速/);
    // The first tap chooses repeating the whole, the second repeating one line. The mode has to be
    // set before the line starts.
    await app.tap('播放模式');
    await app.tap('播放模式');
    await app.tap('播放第 4 句');
    await app.pass({ seconds: 30 });
    expect(heard.length).toBeGreaterThan(4);
    // The last pass is left out because the 30 seconds may run out in the middle of it. Each of
    // the others must start exactly at the fourth line, reach its end and stop short of the fifth.
    for (const { from, to } of heard.slice(0, -1)) {
      expect([from, to >= times[3]!.end, to < times[4]!.start]).toEqual([times[3]!.start, true, true]);
    }
    // The chosen mode must survive a restart of the app.
    await app.restart(address);
    expect(app.text()).toContain('整句循环');
  });

  it('repeats the whole, and goes on from the bar when it ended under the finger', async () => {
    const { app, heard, media } = await watching('video');
    await app.tap('播放模式');
    // 95 of 100 px is 95% of the media, so 4 seconds of playing are enough to reach the end and
    // begin again at 0.
    await drag(app, '#seek-track', [95, 0]);
    await app.tap('播放');
    await app.pass({ seconds: 4 });
    // Milliseconds times 0.00095 are 95% of the duration in seconds. Both sides are rounded, so a
    // fraction of a second does not matter.
    expect(heard.map(({ from }) => Math.round(from))).toEqual([Math.round(media.duration_ms * 0.000_95), 0]);

    // drag has already given the track its width of 100 px, so x = 50 is the middle. The events
    // are sent one by one here because time has to pass between them.
    const finger = (type: string) =>
      app
        .root()
        .querySelector('#seek-track')!
        .dispatchEvent(new PointerEvent(type, { clientX: 50, bubbles: true }));
    finger('pointerdown');
    // Long enough for the media to end while the finger is down. The repeat must not start by
    // itself: only one more entry may follow, and it starts at half the duration once the finger
    // lifts.
    await app.pass({ seconds: 60 });
    finger('pointerup');
    await app.pass({ seconds: 1 });
    expect(heard.slice(2)).toMatchObject([{ from: media.duration_ms / 2000 }]);
  });

  it('seeks whole seconds on Android, also after the share sheet', async () => {
    const { app, times, heard, video } = await watching('video', { system: 'Android' });
    await app.tap('播放第 3 句');
    // 1.6 seconds into the line, so the position to come back to is the floored start plus 1.6,
    // which is floored again to plus 1.
    await app.pass({ ms: 1600 });
    await app.tap('分享视频');
    await app.pass({ seconds: 5 });
    // The video element is gone while the share sheet is open, so playing on means a new element
    // and a new seek. The 5 seconds spent there must not count.
    expect(app.root().querySelector('video')).toBeNull();
    await app.pressBack();
    await app.pass({ seconds: 1 });
    expect(heard.map(({ from }) => from)).toEqual([Math.floor(times[2]!.start), Math.floor(times[2]!.start) + 1]);
    expect(video().sound.paused).toBe(false);
  });

  it('gives up a seek that does not land, and undoes a play that nobody asked for', async () => {
    const { app, video } = await watching('video');
    // A seek that does nothing leaves the position where it was, so the page waits for a landing
    // that does not come.
    video().seek = () => {};
    await app.tap('播放第 9 句');
    // Time enough for the page to give up. The ninth line stays marked although its sound was not
    // reached, so a retry knows where to go.
    await app.pass({ seconds: 4 });
    expect([app.phone.toasts, currentLine(app), video().sound.paused]).toEqual([
      ['播放定位失败，请重试播放'],
      'sub-8',
      true,
    ]);
    // Starts the sound past the page's own buttons, as the system could. Outside full screen the
    // page has to pause it again.
    video().sound.play();
    await app.pass({ ms: 10 });
    expect(video().sound.paused).toBe(true);
  });

  it.each(['video', 'loop'] as const)(
    'says on the %s page that it waits, and plays at one tap after the phone has paused it',
    async (page) => {
      const { app, video } = await watching(page);
      // Without a working play the page is left waiting for a sound that does not start. It must
      // already offer the pause button, or the next tap would find nothing.
      const { play } = video();
      video().play = () => {};
      await app.tap('播放');
      await app.tap('暂停');
      video().play = play;
      // The pause at the end of each round comes from the phone and not from the page. The second
      // round shows that the page noticed it, since a single tap must start the sound again.
      for (let time = 0; time < 2; time += 1) {
        await app.tap('播放');
        await app.pass({ seconds: 1 });
        expect(video().sound.paused).toBe(false);
        video().sound.pause();
        await app.pass({ ms: 10 });
      }
    },
  );

  it('keeps its unfolded panel after a visit to another page, until it plays', async () => {
    const { app } = await watching('video');
    await app.tap('播放');
    await app.pass({ seconds: 1 });
    await app.tap(/展开完整播放器/);
    await app.tap('跟读设置');
    await app.pressBack();
    // Nothing plays after the return, so the panel must still be open when these seconds are over.
    // Only the next play folds it.
    await app.pass({ seconds: 6 });
    expect(isFolded(app)).toBe(false);
    await app.tap('播放');
    await app.pass({ seconds: 1 });
    expect(isFolded(app)).toBe(true);
  });

  it('is silent, with the microphone off, once it is out of sight', async () => {
    const { app, video, media } = await watching('video');
    await app.tap('播放');
    await beginTake(app, '开始跟读录音');
    // Held on to because video() returns the newest player, which could be the one of the next
    // page.
    const first = video();
    await app.tap('进入 A/B 循环');
    expect([first.sound.paused, app.phone.recorder.take]).toEqual([true, null]);
    // toMatch takes a string literally, so the question mark is no pattern. The %3A shows that the
    // address of the file was encoded exactly once.
    expect(app.address()).toMatch(`loop?id=${media.id}&video_url=http%3A`);
  });
});

describe('what goes wrong', () => {
  // The first address has no id and a percent sign that cannot be decoded; the second has an id
  // that belongs to no material. Neither may keep the page from opening.
  it.each([
    ['?title=%', '视频参数缺失，请返回列表重新进入', '返回列表'],
    ['?id=999&title=100%', '视频已下架或不存在', '重新加载'],
  ])('says so for %s', async (query, text, action) => {
    const { app } = await listeningPhone();
    await app.open(`/pages/listen/video${query}`);
    // Even with nothing to play the button answers, and it gives the reason for the failure.
    await app.tap('播放');
    expect([app.phone.toasts, app.controls(action).length]).toEqual([[text], 1]);
  });

  it('loads again after a lost detail, a broken file, and a visit to the membership page', async () => {
    const { app, broken, video } = await watching('video', {
      // Has to be set before the page opens, because opening it already asks for the detail.
      prepare: (app) => app.network.fail('/listen/videoDetail', 'request-lost'),
    });
    expect(app.text()).toContain('视频详情加载失败');
    // The next answer is a refusal with a code of its own, so the button changes from loading
    // again to the membership page.
    app.phone.answer('/listen/videoDetail', refuse('vip_required'));
    await app.tap('重新加载');
    await app.tap('查看会员权益');
    // The detail is answered normally from here on, but the file is made unloadable before the
    // return. Coming back must ask again and then report the file, not the detail.
    app.phone.unscript('/listen/videoDetail');
    broken.push('.mp4');
    await app.pressBack();
    await app.pass({ seconds: 1 });
    expect(app.text()).toContain('视频加载失败，请检查网络后重试');

    broken.pop();
    // The speed changes while nothing is loaded, and the retried video must still start at 1.25.
    await app.tap(/^倍速/);
    await app.tap('重试播放');
    await app.pass({ seconds: 1 });
    expect(video().sound).toMatchObject({ paused: false, playbackRate: 1.25 });
    // A width and height of 0 mean a file with sound alone, which this page reports as a fault of
    // the material.
    video().fire('loadedmetadata', { duration: 5, width: 0, height: 0 });
    await app.settle();
    expect(app.text()).toContain('源文件没有视频画面，请更换素材');
  });

  it('has texts for a material without media, lines or open words', async () => {
    const { app } = await watching('video', {
      // The empty object still counts as a video, so the page opens and each part has to state for
      // itself what it lacks.
      prepare: (app) => app.phone.answer('/listen/videoDetail', { video: {}, subtitles: [], vocab_locked: 1 }),
    });
    await app.tap('单词表');
    expect(app.text()).toMatch(/该内容未绑定可播放的视频.*暂无台词.*该内容为会员专享内容/);
  });
});

describe('takes', () => {
  it('are heard, recorded again on their own line, and deleted, and leave no file behind', async () => {
    const { app, heard, removed, media } = await watching('video');
    await app.tap('播放第 2 句');
    await record(app, 'first.mp3');
    // Moves the current line to the fifth, so that recording again from the sheet of the second
    // line has to jump back.
    await app.tap('播放第 5 句');
    await record(app, 'other.mp3');
    await app.tap('播放第 2 句录音，时长 00:02');
    await app.tap('录音倍速');
    await app.pass({ seconds: 1 });
    expect([heard.at(-1)!.src, app.phone.sounds.at(-1)!.playbackRate]).toEqual(['first.mp3', 1.25]);

    await beginTake(app, '重录一次');
    // 59.5 seconds round to 60, which the label shows as 01:00 and not as 00:60.
    await endTake(app, '停止跟读录音', 'second.mp3', 59_500);
    await app.tap('播放第 2 句录音，时长 01:00');
    await app.tap('删除录音');
    // The first file went when the second take replaced it, the second when it was deleted. The
    // one control left belongs to the fifth line.
    expect([removed, app.controls('句录音').length]).toEqual([['first.mp3', 'second.mp3'], 1]);
    // Leaving the page deletes the remaining file as well.
    await app.pressBack();
    await app.pass({ seconds: 30 });
    expect(removed.at(-1)).toBe('other.mp3');
    // Three takes were made on two lines, and done is 2: a repeated line counts once, and deleting
    // its take does not take it back.
    expect((await app.learner.get('/listen/history')).data).toMatchObject({
      list: [{ mode: 'video', ref_id: media.id, done: 2 }],
    });
  });

  it('say why there is none', async () => {
    const { app } = await watching('video');
    await record(app, '');
    expect(app.phone.toasts).toEqual(['录音文件生成失败，请重试']);
    await app.tap('开始跟读录音');
    // This time the microphone does not open at all, so the error comes in place of the start
    // event. The record button must be ready again afterwards.
    app.phone.recorder.fire('error', { errMsg: 'start:fail auth deny' });
    await app.settle();
    expect(app.phone.toasts.at(-1)).toBe('录音失败，请检查麦克风权限');
    expect([app.controls('句录音').length, app.controls('开始跟读录音').length]).toEqual([0, 1]);
  });

  it('of the server come with scores, never replace a new one, and stay when they cannot be deleted', async () => {
    // Filled in when the page asks for the recordings. Calling it later lets their answer arrive
    // after a take has been made here.
    let answer = (): void => {};
    const { app, video } = await watching('video', {
      prepare(app, { lines }) {
        // One row each for the first two lines. The score of 81.6 is shown as 82, and 7000 ms as
        // 00:07.
        const list = [0, 1].map((at) => ({
          id: 7 + at,
          line_id: lines[at]!.id,
          audio_url: 'x.mp3',
          duration_ms: 7000,
          score: 81.6,
        }));
        app.phone.answer(
          '/listen/recordings',
          () => new Promise((resolve) => (answer = () => resolve(succeed({ list })))),
        );
      },
    });
    // Lands on the first line, for which the server has a row too. The new take must keep its
    // 00:02 and show no score.
    await record(app, 'new.mp3');
    answer();
    await app.settle();
    // The pattern can also catch digits that stand right before the score in the text, so only the
    // end of that match is compared.
    expect(app.text().match(/\d+分|播放录音 [\d:]{5}/g)).toEqual([
      '播放录音 00:02',
      expect.stringMatching(/82分$/),
      '播放录音 00:07',
    ]);

    await app.tap('播放第 2 句录音');
    // The row's id, 8, comes from the scripted answer alone. The deletion is refused, and both
    // takes must remain.
    await app.tap('删除录音');
    expect([app.phone.toasts.at(-1), app.controls('句录音').length]).toEqual(['删除失败', 2]);
    // With a broken video the jump to the line fails, so recording again must stop at the message
    // and leave the microphone closed.
    video().fire('error', { errMsg: '' });
    await app.tap('重录一次');
    expect([app.phone.toasts.at(-1), app.phone.recorder.take]).toEqual(['当前句无法跟读', null]);
  });
});

it.each(['video', 'loop'] as const)(
  'shows a bare picture while it plays on the %s page, and one tap pauses it and brings the buttons back',
  async (page) => {
    const { app, video } = await watching(page);
    // The buttons stay in the page and are only made transparent, so the class of their container
    // tells whether they show.
    const isBare = () => app.controls('全屏播放')[0]!.parentElement!.className.includes('opacity-0');
    await app.tap('播放');
    await app.pass({ seconds: 3 });
    expect([isBare(), video().sound.paused]).toEqual([true, false]);
    await app.tap('暂停画面');
    expect([isBare(), video().sound.paused]).toEqual([false, true]);
  },
);

describe('the word card', () => {
  it('shows the entry of an inflected word, keeps it, and leads to the full card', async () => {
    const { app, heard } = await watching('video');
    // Loses the first lookup, so the card has to offer another try.
    app.network.fail('/search/listenWord', 'request-lost');
    await app.tap(/^着きました$/);
    await app.tap('重新查询');
    // The entry is found under its dictionary form, and the card also quotes the line in which the
    // word was tapped.
    expect(app.text()).toMatch(/着く ?（つく）.*所在原句 ?もしもし/);
    await app.tap('收藏单词');
    expect((await app.learner.get('/dict_entry/myFavorites')).data).toMatchObject({ list: [{ headword: '着く' }] });
    await app.tap('查看完整词卡');
    // The empty list shows that looking words up started no sound.
    expect([app.address(), heard]).toEqual([expect.stringMatching(/word\/detail\?id=\d+&entry_pos_id=\d+/), []]);
  });

  it('shows the star as it is after a write that was still under way', async () => {
    const { app } = await watching('video');
    await app.tap('单词表');
    await app.tap(/^名词 ?信号/);
    // The write takes 2 seconds, in which the card is closed and opened again. The reopened card
    // must end up with the star set, whatever it showed at first.
    app.network.fail('/favorite/toggle', { delayMs: 2000 });
    await app.tap('收藏单词');
    await app.pressBack();
    await app.tap(/^名词 ?信号/);
    await app.pass({ seconds: 3 });
    expect(app.controls('取消收藏单词')).toHaveLength(1);
  });

  it('leads a word without an entry to the page that says so', async () => {
    const { app } = await watching('video', { title: 'りんごを育てる人' });
    // Removed before the tap, because the tap is what looks the word up.
    app.server.house.db.exec("DELETE FROM dictionary_key WHERE text = '木村'");
    await app.tap(/^木村$/);
    await app.tap('查看完整词卡');
    expect(app.address()).toBe(`/pages/word/detail?listen_pending=1&word=${encodeURIComponent('木村')}`);
  });
});

describe('cover and full screen', () => {
  it('covers the chosen band, remembers where but not that, and forbids full screen', async () => {
    const { app, address, video } = await watching('video');
    const choose = async (choice: string) => {
      await app.tap('选择字幕遮挡位置');
      await app.tap(choice);
    };
    await choose('中部遮挡');
    // With 68 px above a band of 64 px, a picture 200 px high has another 68 px below, so the band
    // sits in the middle.
    expect(band(app)).toMatchObject({ top: '68px', width: '358px', height: '64px' });
    await app.tap('全屏播放');
    expect([app.phone.toasts, video().fullScreen]).toEqual([['请先取消字幕遮挡再进入全屏'], null]);
    // Choosing the position that is already active takes the cover away.
    await choose('中部遮挡');
    expect(band(app).height).toBe('0px');
    await choose('上部遮挡');
    // Only the position is stored. After the restart the height is 0px although 'top' is
    // remembered.
    await app.restart(address);
    expect([band(app).height, app.storage.get('listen_subtitle_cover_position')]).toEqual(['0px', 'top']);
  });

  it('leaves full screen by the back key, after a refusal, and when nobody asked for it', async () => {
    const { app, video, address } = await watching('video');
    await app.tap('全屏播放');
    expect(video().fullScreen).toEqual({ direction: 90 });
    await app.pressBack();
    // The back key ends full screen and nothing more; the address shows that the page itself stays
    // open.
    expect([video().fullScreen, app.address()]).toEqual([null, address]);
    // Goes past the page's button, so the page has not asked for full screen and must leave it at
    // once.
    await video().requestFullScreen();
    expect(video().fullScreen).toBeNull();
    video().refusesFullScreen = true;
    await app.tap('全屏播放');
    expect([app.phone.toasts, app.controls('全屏播放').length]).toEqual([['暂时无法进入全屏，请重试'], 1]);
  });

  it('lets the system’s controls start and stop it in full screen', async () => {
    const { app, video } = await watching('video');
    await app.tap('全屏播放');
    // The same call that is undone on the upright page has to be accepted here, where the system's
    // own controls are the ones in use.
    video().sound.play();
    await app.pass({ seconds: 1 });
    expect(video().sound.paused).toBe(false);
    video().sound.pause();
    await app.pass({ seconds: 1 });
    await app.pressBack();
    // The tap finds a play button only if the page took note of the pause made in full screen.
    await app.tap('播放');
    expect(video().sound.paused).toBe(false);
  });

  it('on iOS freezes the page first, and lets go only when the window is upright again', async () => {
    const { app, video } = await watching('video', { system: 'iOS' });
    const frozenWidth = () => app.root().querySelector<HTMLElement>('#video-page')!.style.width;
    const enter = async () => {
      await app.tap('全屏播放');
      await app.pass({ ms: 50 });
    };
    // happy-dom does no layout and measures every element as 0 wide. Without a width to freeze,
    // the page refuses full screen and leaves its style untouched.
    await enter();
    expect([app.phone.toasts, frozenWidth()]).toEqual([['暂时无法进入全屏，请重试'], '']);

    const measuring = vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 0, 358, 200));
    // Restores the prototype even when an expectation fails, so that later tests do not measure
    // 358 px everywhere.
    onTestFinished(() => measuring.mockRestore());
    await enter();
    expect([video().fullScreen, frozenWidth()]).toEqual([{ direction: 90 }, '358px']);
    // The window is still sideways after full screen has ended. Letting go now would lay the page
    // out at 900 px.
    app.phone.systemInfo.windowWidth = 900;
    await app.pressBack();
    await app.pass({ seconds: 1 });
    expect(frozenWidth()).toBe('358px');
    app.phone.systemInfo.windowWidth = 390;
    // The new size is set first and announced afterwards, and only then may the page give up its
    // fixed width.
    app.stack.resize(app.phone.systemInfo);
    await app.pass({ ms: 500 });
    expect(frozenWidth()).toBe('');

    await enter();
    expect(video().fullScreen).not.toBeNull();
    // Going to the background during full screen must end it and release the width too. The one
    // toast is still that of the first attempt.
    await app.setForeground(false);
    await app.setForeground(true);
    await app.pass({ ms: 500 });
    expect([video().fullScreen, frozenWidth(), app.phone.toasts.length]).toEqual([null, '', 1]);
  });
});
