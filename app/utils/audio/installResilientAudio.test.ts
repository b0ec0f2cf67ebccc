/*
 * Drives the sounds of a fake phone on which the native plugin, the download and the removal of
 * files are replaced by recorders, so that the tests themselves play the plugin and the network.
 * `playSound` asks the replaced `createAudio` for a sound, `say` sends the plugin's events back as
 * JSON, and `answer` ends the newest download. Commands, failures and removed files are collected
 * in arrays that are renewed before each test. Time is faked, so the limits of 10 and 30 seconds
 * are reached by advancing it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePhone, type FakePhone } from '../../../platform/fake/fakePlatform';
import { PlatformFailure } from '../../../platform/failure';
import type { AudioContext, AudioEvents, TransferProgress } from '../../../platform/platform';
import { apiBaseUrl } from '../../config';
import { installResilientAudio } from './installResilientAudio';

const speech = `${apiBaseUrl}/speech/word?text=a`;
/**
 * The text carries the address on purpose: what is recorded of it must hold only the code at its
 * end.
 */
const connectionLost = { errCode: -1005, errMsg: `${speech} NSURLErrorDomain:-1005` };
const loadTimeout = { errCode: 10002, errMsg: 'audio_load_timeout' };

interface Player {
  id: string;
  /** Counts the sources, as the plugin does. */
  generation: number;
  commands: string[];
  destroyed: boolean;
}

interface Download {
  url: string;
  aborted: boolean;
  answer: (response: { statusCode: number; tempFilePath: string }) => void;
  fail: (failure: PlatformFailure) => void;
  progress: (progress: TransferProgress) => void;
}

let phone: FakePhone;
let players: Player[];
let downloads: Download[];
let removed: string[];
let recorded: string[];
let tell: (event: string) => void;

beforeEach(() => {
  vi.useFakeTimers();
  phone = createFakePhone();
  players = [];
  downloads = [];
  removed = [];
  recorded = [];
  const player = (id: string) => players.find((one) => one.id === id)!;
  const plugin = {
    // Keeps the callback through which events come in; which player an event is about stands in
    // the message itself.
    onVarnAudioEventByJs: (callback: typeof tell) => void (tell = callback),
    createVarnAudioByJs() {
      const id = `player-${players.length}`;
      players.push({ id, generation: 0, commands: [], destroyed: false });
      return id;
    },
    commandVarnAudioByJs(id: string, action: string, value: string) {
      // Must rise with each `src` command just as `#generation` in `NativeAudio` does, otherwise
      // what `say` tells would be dropped as news of an older source.
      if (action === 'src') player(id).generation += 1;
      player(id).commands.push(`${action} ${value}`.trim());
    },
    destroyVarnAudioByJs: (id: string) => void (player(id).destroyed = true),
  };
  phone.platform.native = { os: 'iOS', plugin: () => plugin };
  phone.platform.files.remove = async (path) => void removed.push(path);
  phone.platform.http.download = ({ url }) => {
    const download = { url, aborted: false } as Download;
    downloads.push(download);
    // Nothing is settled here: resolve and reject are laid on the record, so the test decides when
    // and how the download ends.
    return {
      result: new Promise((resolve, reject) => Object.assign(download, { answer: resolve, fail: reject })),
      abort: () => void (download.aborted = true),
      onProgress: (listener) => void (download.progress = listener),
    };
  };
  installResilientAudio(phone.platform, ({ errMsg }) => recorded.push(errMsg));
  // Vitest runs the returned function after each test, which takes the faked timers back.
  return () => vi.useRealTimers();
});

/** What the plugin tells of its newest player. */
function say(event: string, details: object = {}): void {
  // The generation is read at the moment of telling, so these events count as current. Stale ones
  // have to be written by hand.
  const { id: playerId, generation } = players.at(-1)!;
  tell(JSON.stringify({ playerId, generation, event, ...details }));
}

function playSound(src: string): { audio: AudioContext; heard: unknown[] } {
  const audio = phone.platform.media.createAudio();
  const heard: unknown[] = [];
  const told: (keyof AudioEvents)[] = ['play', 'pause', 'waiting', 'ended', 'error'];
  // An event without a payload is noted by its name, one with a payload by that payload: `play`
  // gives "play", an error gives its object.
  for (const event of told) audio.on(event, (payload) => heard.push(payload ?? event));
  audio.src = src;
  audio.play();
  return { audio, heard };
}

async function answer(statusCode: number, tempFilePath: string): Promise<void> {
  downloads.at(-1)?.answer({ statusCode, tempFilePath });
  // Advancing by 0 ms lets the promise callbacks run without bringing the 10 and 30 second limits
  // any nearer.
  await vi.advanceTimersByTimeAsync(0);
}

test('a word whose stream breaks goes on from there out of its downloaded file', async () => {
  const { audio, heard } = playSound(speech);
  expect(players[0]?.commands).toEqual(expect.arrayContaining([`src ${speech}`, 'play']));
  say('play');
  // The place of the break, 3.5 s, travels with the error; the second player has to start from it.
  say('error', { ...connectionLost, currentTime: 3.5 });
  // The error itself is not heard while there is hope: one payload with `recovery` stands in its
  // place.
  expect(heard).toEqual(['play', { recovery: true }]);
  expect(audio).toMatchObject({ recovering: true });
  expect(downloads[0]?.url).toBe(speech);

  await answer(200, '/tmp/word.mp3');
  expect(players[0]?.destroyed).toBe(true);
  // `startTime` has to go out before `src` and `play`, so that it is known when the file is
  // opened.
  expect(players[1]?.commands.slice(-3)).toEqual(['startTime 3.5', 'src /tmp/word.mp3', 'play']);
  say('play');
  expect(players[1]?.commands.at(-1)).toBe('seek 3.5');
  say('ended');
  // The first two entries, "play" and the recovery, were heard before the download, so the slice
  // shows only what the file brought.
  expect(heard.slice(2)).toEqual(['play', 'ended']);
  expect(recorded).toEqual(['audio:remote_player code=-1005 NSURLErrorDomain:-1005']);
  // After the end the file is still kept; it goes only when the sound gets another source.
  expect(removed).toEqual([]);
  audio.src = '';
  expect(removed).toEqual(['/tmp/word.mp3']);
});

test('a learner who seeks and pauses in the downloaded file goes on where the pause was', async () => {
  const { audio } = playSound(speech);
  say('error', { ...connectionLost, currentTime: 1 });
  await answer(200, '/tmp/word.mp3');
  say('play');
  audio.seek(2);
  say('pause', { currentTime: 4, paused: true });
  audio.play();
  say('play');
  // No `seek 1` may follow the second `play` event: the place of the break counts for the first
  // start only, and would now throw the learner back from 4 s to 1 s.
  expect(players[1]?.commands.slice(-2)).toEqual(['seek 2', 'play']);
});

test('a long recording is not downloaded: its error is passed on once', () => {
  // The extension is found despite capitals and query, so the native player takes it, but only mp3
  // files and word speech may be downloaded.
  const { heard } = playSound('https://cdn.test/lesson.M4A?v=1');
  say('error', connectionLost);
  // Lets any waiting limit run out, which would show a second error if one were still to come.
  vi.runAllTimers();
  expect(heard).toEqual([connectionLost]);
  expect(downloads).toEqual([]);
  expect(recorded).toHaveLength(1);
});

test('a stream that stays silent is downloaded after 10 s, and a silent file given up after 10 more', async () => {
  const { heard } = playSound('https://cdn.test/word.mp3');
  // One millisecond short of the limit nothing may have happened yet; the next one starts the
  // download.
  vi.advanceTimersByTime(9999);
  expect(downloads).toHaveLength(0);
  vi.advanceTimersByTime(1);
  await answer(200, '/tmp/word.mp3');
  // The file's player has told nothing since it was made, so its own 10 s run out as well, and
  // this time the error is passed on.
  vi.advanceTimersByTime(10_000);
  expect(heard).toEqual([{ recovery: true }, loadTimeout]);
  expect(recorded).toEqual(['audio:remote_readiness_timeout code=10002', 'audio:local_readiness_timeout code=10002']);
  expect(removed).toEqual(['/tmp/word.mp3']);
  expect(players.every(({ destroyed }) => destroyed)).toBe(true);
});

// The number within a network or tls stage is the failure's own code, 0 when it has none. In the
// last row a single byte has arrived, but 67,108,865 are expected, one more than 64 MiB, and that
// is enough to give up.
test.each<[stage: string, happen: (download: Download) => unknown]>([
  ['download_http_404 code=0', () => answer(404, '/tmp/page.html')],
  ['download_no_file code=0', () => answer(200, '')],
  ['download_network_0 code=0', ({ fail }) => fail(new PlatformFailure('downloadFile:fail request:fail'))],
  ['download_tls_0 code=0', ({ fail }) => fail(new PlatformFailure('An SSL error has occurred'))],
  ['download_timeout code=0', () => vi.advanceTimersByTime(30_000)],
  ['download_size_limit code=0', ({ progress }) => progress({ percent: 0, transferred: 1, expected: 67_108_865 })],
])('a download that ends in "%s" is told as one error, and nothing of it stays', async (stage, happen) => {
  const { heard } = playSound(speech);
  say('error', connectionLost);
  await happen(downloads[0]!);
  // Runs the remaining timers too, so that a limit which was not cleared would show up as a second
  // error.
  await vi.runAllTimersAsync();
  expect(heard).toEqual([{ recovery: true }, { errCode: 0, errMsg: `audio:${stage}` }]);
  expect(recorded.at(-1)).toBe(`audio:${stage}`);
  expect(downloads[0]?.aborted).toBe(true);
  // Even a 404 leaves a file behind, the error page, which has to be removed; in the other rows no
  // path ever arrived.
  expect(removed).toEqual(stage.includes('404') ? ['/tmp/page.html'] : []);
});

test.each<[name: string, silence: (audio: AudioContext) => void]>([
  ['pauses', (audio) => audio.pause()],
  ['leaves the app', () => phone.signals.emit('hide', undefined)],
])('a learner who %s during the download ends it, and may have it later', async (_name, silence) => {
  const { audio, heard } = playSound(speech);
  say('error', connectionLost);
  silence(audio);
  expect(audio).toMatchObject({ recovering: false });
  // The answer comes although the download was called off: its file is removed, and no second
  // player is made for it.
  await answer(200, '/tmp/late.mp3');
  expect(removed).toEqual(['/tmp/late.mp3']);
  expect(players).toHaveLength(1);

  audio.play();
  // A later `play` begins with the stream again, not with a download; only when that breaks, too,
  // is a second one started.
  expect(players[1]?.commands.slice(-2)).toEqual([`src ${speech}`, 'play']);
  say('error', connectionLost);
  expect(downloads).toHaveLength(2);
  expect(heard).toEqual([{ recovery: true }, { recovery: true }]);
});

test('a sound that was paused before it began stays silent', () => {
  const { audio, heard } = playSound(speech);
  audio.pause();
  // Stands for an event that was already under way when the pause came.
  say('play');
  expect(heard).toEqual([]);
  expect(players[0]?.commands.at(-1)).toBe('pause');
});

test('what a player tells about another time, or not in its language, is not heard', () => {
  const { audio, heard } = playSound(speech);
  const { id: playerId } = players[0]!;
  // In turn: an older source, as the only `src` made the generation 1; a player nobody knows; an
  // event nobody knows; and broken JSON, which must not throw.
  for (const text of [
    JSON.stringify({ playerId, generation: 0, event: 'ended' }),
    JSON.stringify({ playerId: 'player-9', generation: 1, event: 'ended' }),
    JSON.stringify({ playerId, generation: 1, event: 'applause' }),
    '{',
  ])
    tell(text);
  expect(heard).toEqual([]);
  // A length of -1 is no length, so the sound keeps showing 0.
  say('timeUpdate', { currentTime: 1.5, duration: -1, paused: false });
  expect(audio).toMatchObject({ currentTime: 1.5, duration: 0, paused: false });
});

test('volume, speed and start are kept within what the player can do', () => {
  const { audio } = playSound(speech);
  Object.assign(audio, { volume: 1.5, playbackRate: 3, startTime: -1 });
  expect(players[0]?.commands.slice(-3)).toEqual(['volume 1', 'rate 2', 'startTime 0']);
});

test('sounds that the player does not know, and all sounds of other phones, are played by the phone itself', () => {
  // An mp3, but without a secure address, so `isRecoverableAudioUrl` turns it down and the phone's
  // own sound is used.
  playSound('/static/ding.mp3');
  expect(phone.sounds.at(-1)).toMatchObject({ src: '/static/ding.mp3', paused: false });
  // Changed after the installation on purpose: the system is looked up at each `createAudio`.
  phone.platform.native = { os: 'Android' };
  expect(phone.platform.media.createAudio()).toBe(phone.sounds.at(-1));
  expect(players).toEqual([]);
});
