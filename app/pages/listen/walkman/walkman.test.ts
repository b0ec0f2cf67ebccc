// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import type { FakeSound } from '../../../../platform/fake/fakePlatform';
import { newApp } from '../../../testing/openApp';
import { isOn, newStudy, type Study } from '../../../testing/study';
import { enter, spokenOn } from '../../../testing/training';

const PLAYER = '/pages/listen/walkman';

/** Words sound at once, fail at once or are still on their way, as the network is when they begin. */
async function newWalk(words?: number): Promise<Study & { net: { state: 'good' | 'gone' | 'slow' } }> {
  const study = await newStudy({ words });
  const { media } = study.app.phone.platform;
  const { createAudio } = media;
  const net = { state: 'good' as 'good' | 'gone' | 'slow' };
  // Replaced before a page is opened, so that each sound it creates is covered. The state is read
  // at every play(), which lets a test change the network midway. 'slow' fires nothing, and the
  // test fires the event itself.
  media.createAudio = () => {
    const sound = createAudio() as FakeSound;
    const { play } = sound;
    sound.play = () => {
      play();
      if (net.state === 'good') sound.fire('play');
      if (net.state === 'gone') sound.fire('error', { errCode: 10003, errMsg: 'audio:fail cannot open the file' });
    };
    return sound;
  };
  return { ...study, net };
}

test('plays fifteen words by itself, and the next time goes on behind them', async () => {
  const { app, entryIds } = await newWalk();
  await enter(app, '/pages/listen/goal');
  expect(app.text()).toMatch(/今日学习\s?10 词.*全部词汇\s?20 词/);
  for (const name of ['全部词汇', '循环播放', '显示字幕', '开始随身听']) await app.tap(name);
  expect(app.text()).toMatch(/全部词汇 · 共 15 词.*N5.*• • • • •/);

  // A turn takes 3 s and a pause of 1 s, so fifteen words last 60 s. At 59 s the last turn is
  // still running.
  await app.pass({ seconds: 59 });
  expect(app.text()).not.toContain('随身听完成');
  await app.pass({ seconds: 1 });
  expect(app.text()).toContain('已播放 15 个词');
  expect(spokenOn(app)).toEqual(entryIds.slice(0, 15));

  await app.tap('返回');
  await app.pass({ ms: 400 });
  await app.tap('开始随身听');
  expect(spokenOn(app).at(-1)).toBe(entryIds[15]);
});

test('a move by hand stops it, and settings hold from the next start', async () => {
  const { app, entryIds } = await newWalk(2);
  const [first, second] = entryIds;
  await enter(app, `${PLAYER}?speed=1.25`);
  // The first tap moves to the second word and stops the playing. The others set speed 1.5, two
  // times for each word, and take the interval from 1 through 2 and 3 to 0.
  for (const name of ['下一词', '倍速', /1\s?循环$/, '间隔', '间隔', '间隔']) await app.tap(name);
  await app.pass({ seconds: 20 });
  // The bar keeps the length of the speed at which the word was shown: 8 / 1.25, rounded to 6.
  expect(app.text()).toMatch(/0:06\s?0:06.*1 \/ 2 已播放/);
  expect(spokenOn(app)).toEqual([first, second]);

  await app.tap('播放');
  await app.pass({ seconds: 8 });
  // A turn now takes 3 / 1.5 = 2 s. Words begin at 0, 2, 4, 6 and 8 s, each heard twice, with a
  // new pass from the first word at 4 s.
  expect(spokenOn(app).slice(2)).toEqual([second, second, first, first, second]);
  expect(app.phone.sounds.at(-1)!.playbackRate).toBe(1.5);
});

test('waits for a tap where the phone asks for one, and counts no word as played', async () => {
  const { app, entryIds } = await newWalk(2);
  await enter(app, PLAYER);
  app.phone.sounds[0]!.fire('error', { errCode: 10001, errMsg: 'play:fail the browser wants a tap first' });
  // Long enough for five turns, yet no further word may be spoken.
  await app.pass({ seconds: 20 });
  expect(app.text()).toContain('0 / 2 已播放');
  await app.tap('播放');
  await app.pass({ seconds: 4 });
  // The first word appears twice, for the refused start and for the tap; the second follows after
  // one turn of 4 s.
  expect(spokenOn(app)).toEqual([entryIds[0], ...entryIds]);
});

test('without a network it goes on by its timer and says so, and counts only the words that were heard', async () => {
  const { app, entryIds, net } = await newWalk(4);
  await enter(app, PLAYER);
  // The first word has already sounded, so it is the one that is counted. The other three fail at
  // 4, 8 and 12 s.
  net.state = 'gone';
  await app.pass({ seconds: 12 });
  expect(app.text()).toMatch(/没有声音，播放仍在继续.*1 \/ 4 已播放/);
  net.state = 'good';
  await app.pass({ seconds: 4 });
  expect(app.text()).not.toContain('没有声音');
  // The first word is heard again in the second pass, but the set of played words does not count
  // it twice.
  await app.pass({ seconds: 4 });
  expect(app.text()).toContain('1 / 4 已播放');
  expect(spokenOn(app)).toEqual([...entryIds, ...entryIds.slice(0, 2)]);
});

test('a word that comes late has its whole turn, and one that never comes is passed over after three', async () => {
  const { app, entryIds, net } = await newWalk(3);
  net.state = 'slow';
  await enter(app, `${PLAYER}?loop=false`);
  await app.pass({ seconds: 7 });
  // The sound comes at 7 s, after one turn of waiting, and restarts the clock. The word therefore
  // stays until 11 s instead of 8 s.
  app.phone.sounds[0]!.fire('play');
  await app.pass({ seconds: 3 });
  expect(spokenOn(app)).toEqual([entryIds[0]]);
  await app.pass({ seconds: 1 });
  // Now at 22 s. The second word has waited through the ticks at 15 and 19 s; the one at 23 s is
  // its third and passes it over.
  await app.pass({ seconds: 11 });
  expect(spokenOn(app)).toEqual(entryIds.slice(0, 2));
  net.state = 'good';
  await app.pass({ seconds: 5 });
  expect(spokenOn(app)).toEqual(entryIds);
  // The first and the third word; the one that was passed over does not count.
  expect(app.text()).toContain('已播放 2 个词');
});

test.each([
  ['while it plays', 1],
  ['before its playlist has come', 0],
])('is silent once it is left %s', async (_when, heard) => {
  const { app } = await newStudy();
  const release = app.network.hold('/workbook/walkmanSessionCreate');
  // In the first case the playlist arrives before the page is left. In the second it is held until
  // after the way back, and must not create a sound any more.
  if (heard) release();
  await enter(app, PLAYER);
  await app.pressBack();
  release();
  await app.pass({ seconds: 30 });
  expect(isOn(app, 'listen/walkman')).toBe(false);
  expect(app.phone.sounds.map(({ paused }) => paused)).toEqual(Array(heard).fill(true));
});

test('without a book nothing plays, whatever is tapped', async () => {
  const app = await newApp();
  await enter(app, PLAYER);
  for (const name of ['第一个词', '上一词', '播放', '下一词', '最后一个词']) await app.tap(name);
  // A single toast for all five taps, and not one sound created.
  expect([app.phone.toasts, app.phone.sounds]).toEqual([['请先选择词本'], []]);
});
