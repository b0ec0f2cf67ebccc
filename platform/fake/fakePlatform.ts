/*
 * Builds a whole `Platform` in memory, with handles for a test to steer and inspect it. A request
 * is noted first, then answered by the script for its path, or passed to `network` when there is
 * none. Dialogs take their answers from queues that the test fills beforehand, while toasts,
 * modals and announcements gather in arrays. Sounds and the recorder keep plain state and fire
 * events only when a test calls `fire`. Everything hangs on one mutable `phone` object, which the
 * platform's closures read at the time of each call.
 */
import { Emitter } from '../emitter';
import { PlatformFailure } from '../failure';
import { settleWheels } from '../pickers';
import type {
  AudioContext,
  AudioEvents,
  Http,
  HttpRequest,
  HttpResponse,
  ModalOptions,
  Platform,
  Recorder,
  RecorderEvents,
  RecorderOptions,
  SystemInfo,
  Task,
  UploadRequest,
} from '../platform';
import { createFakeVideo, type FakeVideo } from './fakeVideo';
import { createNotedEvents } from './notedEvents';

/** What a scripted address answers: the `data` of a successful envelope, or whatever a function makes of the request. */
type Answer = HttpResponse | PlatformFailure;
/**
 * A returned `PlatformFailure` rejects the request, just as a thrown one does. `json` is an empty
 * record when the request has no body.
 */
type Script = (
  request: HttpRequest & { query: URLSearchParams; json: Record<string, unknown> },
) => Answer | Promise<Answer>;

/**
 * Both helpers answer with status 200: success or refusal stands in the envelope's `code`, not in
 * the transport. `offline` is the one that makes the request itself fail.
 */
export const succeed = (data: unknown = {}): HttpResponse => ({ statusCode: 200, data: { code: 1, msg: '', data } });
export const refuse = (msg: string, code = 0, data: unknown = null): HttpResponse => ({
  statusCode: 200,
  data: { code, msg, data },
});
export const offline = (): PlatformFailure => new PlatformFailure('request:fail');

/** `/user/index` of `https://…/api/user/index?…`. */
export const apiPathOf = (url: string): string => new URL(url, 'http://phone.test').pathname.replace(/^\/api/, '');

/**
 * A phone in memory. Tests say what addresses answer, look at what was asked and shown, and fire the events of sounds and recorder. Pages
 * are opened on it by `openPage`.
 */
export function createFakePhone() {
  const stored = new Map<string, string>();
  // Keyed by what `apiPathOf` gives, so an address is scripted as `/user/index`, without host,
  // `/api` or query.
  const scripts = new Map<string, Script>();
  const requests: (HttpRequest & { path: string })[] = [];
  const uploads: UploadRequest[] = [];
  const toasts: string[] = [];
  const announced: string[] = [];
  const modals: ModalOptions[] = [];
  const sounds: FakeSound[] = [];
  const videos: FakeVideo[] = [];
  const { events, signals, listeners } = createNotedEvents();
  const phone = {
    /** `true` makes every write of the storage fail, as a full one does. */
    storageFull: false,
    /** Where requests go for which no answer is scripted. */
    network: undefined as Pick<Http, 'request' | 'upload'> | undefined,
    loading: null as string | null,
    clipboard: '',
    previewed: [] as string[],
    /** What the person answers to the next modals and sheets; confirms when nothing is said. */
    modalAnswers: [] as boolean[],
    sheetAnswers: [] as (number | null)[],
    /** Where the person turns the wheels of the next pickers; chooses nothing when nothing is said. */
    pickerAnswers: [] as (string[] | null)[],
    systemInfo: {
      windowWidth: 390,
      windowHeight: 844,
      screenHeight: 844,
      statusBarHeight: 44,
      safeAreaInsets: { top: 44, bottom: 0 },
      platform: 'web',
      osName: 'web',
      osVersion: '',
      system: '',
      brand: '',
      appVersion: '1.0.0',
      appVersionCode: '1',
    } as SystemInfo,
  };

  // For `/api/user/index?id=3` the noted path is `/user/index`, and the script finds `3` under
  // `id` in `query`. The script is called before this returns; only its result comes later.
  const ask = (request: HttpRequest): Task<HttpResponse> => {
    const { searchParams } = new URL(request.url, 'http://phone.test');
    const path = apiPathOf(request.url);
    requests.push({ ...request, path });
    // A script wins over the network, so a test can replace single addresses and let the others
    // through.
    if (phone.network && !scripts.has(path)) return phone.network.request(request);
    // Being async, it turns a missing script, a body that is not JSON or a throwing script into a
    // rejected `result`, instead of an exception out of `request`.
    const answer = async (): Promise<HttpResponse> => {
      const script = scripts.get(path);
      if (!script) throw new Error(`No answer is scripted for ${path}`);
      const json = request.body ? (JSON.parse(request.body) as Record<string, unknown>) : {};
      const answered = await script({ ...request, query: searchParams, json });
      if (answered instanceof PlatformFailure) throw answered;
      return answered;
    };
    // Aborting changes nothing: the scripted answer still arrives.
    return { result: answer(), abort: () => {}, onProgress: () => {} };
  };

  const platform: Platform = {
    storage: {
      // Values are kept as JSON text, so each read gives a fresh copy. Asking `has` first keeps an
      // absent key, `undefined`, apart from a stored `null`.
      get: (key) => (stored.has(key) ? (JSON.parse(stored.get(key)!) as unknown) : undefined),
      set: (key, value) => {
        // Thrown before the write, so the earlier value stays.
        if (phone.storageFull) throw new Error('QuotaExceededError');
        stored.set(key, JSON.stringify(value));
      },
      remove: (key) => void stored.delete(key),
      clear: () => stored.clear(),
      keys: () => [...stored.keys()],
      sizeKb: () => 1,
    },
    http: {
      request: ask,
      // A scripted upload is noted twice: in `uploads` with its file and form, and through `ask`
      // in `requests` as a bare POST. Its script therefore sees the address, but no form fields or
      // headers.
      upload: (upload) => {
        uploads.push(upload);
        // Decided here as well as in `ask`, because the network must get the upload itself and not
        // the bare request made from it.
        if (phone.network && !scripts.has(apiPathOf(upload.url))) return phone.network.upload(upload);
        const task = ask({ url: upload.url, method: 'POST' });
        // The transport promises an upload's answer as text, so the scripted envelope is turned
        // back into JSON.
        return {
          ...task,
          result: task.result.then(({ statusCode, data }) => ({ statusCode, data: JSON.stringify(data) })),
        };
      },
      // Succeeds for any address, needs no script and is not noted.
      download: ({ url }) => ({
        result: Promise.resolve({ statusCode: 200, tempFilePath: `temp:${url}` }),
        abort: () => {},
        onProgress: () => {},
      }),
    },
    // `openPage` puts a real page stack here; without a page there is nothing to go to.
    nav: {
      push: () => Promise.reject(new PlatformFailure('navigateTo:fail')),
      redirect: () => Promise.reject(new PlatformFailure('redirectTo:fail')),
      relaunch: () => Promise.reject(new PlatformFailure('reLaunch:fail')),
      switchTab: () => Promise.reject(new PlatformFailure('switchTab:fail')),
      back: () => Promise.reject(new PlatformFailure('navigateBack:fail')),
      preload: () => {},
      pages: () => [],
      opener: () => ({ emit: () => {}, on: () => {} }),
    },
    events,
    ui: {
      toast: ({ title }) => void toasts.push(title),
      hideToast: () => {},
      showLoading: ({ title }) => (phone.loading = title),
      hideLoading: () => (phone.loading = null),
      modal: async (options) => {
        modals.push(options);
        // `??` keeps a queued `false`: with `[false]` the first modal is declined and the next one
        // confirmed.
        const confirm = phone.modalAnswers.shift() ?? true;
        return { confirm, cancel: !confirm };
      },
      actionSheet: async () => {
        const tapIndex = phone.sheetAnswers.shift() ?? null;
        // Compared with `null`, since 0 is the first item. An empty queue cancels too, unlike a
        // modal, which confirms.
        if (tapIndex === null) throw new PlatformFailure('showActionSheet:fail cancel');
        return { tapIndex };
      },
      pick: async ({ columns }) => {
        const turnedTo = phone.pickerAnswers.shift();
        // The wanted values pass through the same settling rule as real wheels, so a test may turn
        // to a day the month lacks.
        return turnedTo ? settleWheels(columns, turnedTo) : null;
      },
      previewImages: async ({ urls }) => void (phone.previewed = urls),
      hideKeyboard: () => {},
      announce: (parts) => void announced.push(parts.map(({ text }) => text).join(' ')),
    },
    media: {
      createAudio: () => {
        const sound = createFakeSound();
        sounds.push(sound);
        return sound;
      },
      recorder: createFakeRecorder(),
      video: (_element, source) => {
        // The sound comes from `createAudio`, so it also joins `sounds`, and a test can drive the
        // video through it.
        const video = createFakeVideo(platform.media.createAudio(), source);
        videos.push(video);
        return video;
      },
      canvas: () => undefined,
    },
    files: {
      // Picking a picture counts as called off unless a test replaces this method.
      chooseImages: () => Promise.reject(new PlatformFailure('chooseImage:fail cancel')),
      info: async () => ({ size: 1 }),
      remove: async () => {},
      keep: async (path) => `_doc/${path}`,
      clear: async () => {},
      imageInfo: async (path) => ({ path, width: 100, height: 100 }),
    },
    device: {
      systemInfo: () => phone.systemInfo,
      // The text may be a promise; if that rejects, the clipboard keeps what it had.
      setClipboard: async (text) => void (phone.clipboard = await text),
      prefersReducedMotion: () => true,
      typeScale: () => 1,
    },
  };

  // Extends `phone` itself rather than a copy. With a copy, a test that sets `storageFull` or
  // `network` would change an object the closures never read.
  return Object.assign(phone, {
    platform,
    signals,
    /** To the app's events and to those of the phone. */
    listeners,
    requests,
    uploads,
    toasts,
    announced,
    modals,
    sounds,
    videos,
    recorder: platform.media.recorder as FakeRecorder,
    /** Says what an address under /api answers: a record is the `data` of a success. */
    answer(path: string, reply: Script | Answer | Record<string, unknown>) {
      // A record with a `statusCode` key is taken for a complete response. Any other, such as `{
      // name: 'x' }`, becomes the `data` of an envelope with code 1.
      const isAnswer = reply instanceof PlatformFailure || 'statusCode' in reply;
      const script =
        typeof reply === 'function' ? (reply as Script) : () => (isAnswer ? (reply as Answer) : succeed(reply));
      scripts.set(path, script);
    },
    /** Leaves the address to the network again. */
    unscript: (path: string) => void scripts.delete(path),
    // A new array at each call: requests made later are not added to one obtained before.
    asked: (path: string) => requests.filter((request) => request.path === path),
  });
}

export type FakePhone = ReturnType<typeof createFakePhone>;

/** Listeners that a test can fire. */
function createListeners<Events>() {
  const emitter = new Emitter<Events>();
  return {
    on: <E extends keyof Events>(event: E, listener: (payload: Events[E]) => void) => emitter.on(event, listener),
    off: <E extends keyof Events>(event: E, listener?: (payload: Events[E]) => void) => emitter.off(event, listener),
    fire: <E extends keyof Events>(event: E, ...payload: Payload<Events[E]>) =>
      emitter.emit(event, payload[0] as Events[E]),
  };
}

/**
 * Spreads over unions, so `waiting` can be fired with nothing or with `{ recovery: true }`, and
 * `play` takes no payload.
 */
type Payload<P> = P extends void ? [] : [P];

/**
 * Position, duration and pause state can be written here, so a test can set them before it fires
 * the event that reports them.
 */
export interface FakeSound extends AudioContext {
  currentTime: number;
  duration: number;
  paused: boolean;
  destroyed: boolean;
  fire<E extends keyof AudioEvents>(event: E, ...payload: Payload<AudioEvents[E]>): void;
}

function createFakeSound(): FakeSound {
  const sound: FakeSound = {
    ...createListeners<AudioEvents>(),
    src: '',
    startTime: 0,
    autoplay: false,
    loop: false,
    volume: 1,
    playbackRate: 1,
    obeyMuteSwitch: true,
    currentTime: 0,
    duration: 0,
    buffered: 0,
    paused: true,
    destroyed: false,
    // This and the methods below change state only. The matching event comes when the test fires
    // it.
    play: () => void (sound.paused = false),
    pause: () => void (sound.paused = true),
    stop: () => Object.assign(sound, { paused: true, currentTime: 0 }),
    seek: (seconds) => void (sound.currentTime = seconds),
    // Only marks the sound; its listeners stay, and `fire` would still reach them.
    destroy: () => void (sound.destroyed = true),
  };
  return sound;
}

interface FakeRecorder extends Recorder {
  /** The options of the running take. */
  take: RecorderOptions | null;
  fire<E extends keyof RecorderEvents>(event: E, ...payload: Payload<RecorderEvents[E]>): void;
}

/**
 * `stop` clears the take without an event, so the test fires `stop` or `error` itself to finish
 * the recording.
 */
function createFakeRecorder(): FakeRecorder {
  const recorder: FakeRecorder = {
    ...createListeners<RecorderEvents>(),
    take: null,
    start: (options) => void (recorder.take = options),
    stop: () => void (recorder.take = null),
  };
  return recorder;
}
