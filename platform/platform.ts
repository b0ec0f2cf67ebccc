import type { AndroidSystem } from './androidSystem';
import type { IosAudioSession } from './iosAudioSession';

/**
 * What a phone gives an app, in small groups. A service takes the group it needs as an argument; pages take the whole from
 * `platform/current`. An optional member may be missing on this phone: ask for it, and say honestly what cannot be done.
 * Every promise rejects with a `PlatformFailure`.
 */
export interface Platform {
  storage: KeyValueStore;
  http: Http;
  nav: Navigation;
  events: AppEvents;
  ui: Messages;
  media: Media;
  files: Files;
  device: Device;
  /** The operating-system bridge of a real phone: absent in a browser. */
  native?: NativeRuntime;
}

/** Texts and JSON records under a name, at once. What is read is a copy; an absent key reads as `undefined`; a failed write throws. */
export interface KeyValueStore {
  get(key: string): unknown;
  set(key: string, value: unknown): void;
  remove(key: string): void;
  clear(): void;
  keys(): string[];
  sizeKb(): number;
}

// --- Requests ------------------------------------------------------------------------------------------------------

export interface Task<Result> {
  result: Promise<Result>;
  abort(): void;
  onProgress(listener: (progress: TransferProgress) => void): void;
}

export interface TransferProgress {
  /** 0 to 100; 0 while the whole size is unknown. */
  percent: number;
  transferred: number;
  expected: number;
}

export interface HttpRequest {
  url: string;
  method?: 'GET' | 'POST';
  headers?: Record<string, string>;
  body?: string;
  /** At most, and without it, 60 s. */
  timeoutMs?: number;
  /** `false` sends no cookies. */
  credentials?: boolean;
}

/** Any HTTP status is a success of the transport. `data` is the parsed JSON, else the text. */
export interface HttpResponse {
  statusCode: number;
  data: unknown;
  /** When it was sent, by the clock of whoever answered; `NaN` where that is not told. */
  sentAt?: number;
}

export interface UploadRequest {
  url: string;
  filePath: string;
  /** The form field that carries the file. */
  name: string;
  formData?: Record<string, string>;
  headers?: Record<string, string>;
  timeoutMs?: number;
}

export interface Http {
  request(request: HttpRequest): Task<HttpResponse>;
  /** `data` is the answer's text, as it came. */
  upload(request: UploadRequest): Task<{ statusCode: number; data: string }>;
  download(request: { url: string; timeoutMs?: number }): Task<{ statusCode: number; tempFilePath: string }>;
}

// --- Pages ---------------------------------------------------------------------------------------------------------

/** Query values are as written in the address: openers encode, pages decode once. */
export type PageQuery = Record<string, string | undefined>;

/** Events both ways between a page and the one it opened; an event waits until somebody listens for it. */
export interface PageChannel {
  emit(event: string, payload?: unknown): void;
  on(event: string, listener: (payload: unknown) => void): void;
}

export interface PageRef {
  /** Without a leading slash. */
  readonly route: string;
  readonly query: PageQuery;
  /** The page's own state and methods, to read and to write. */
  readonly state: Record<string, unknown>;
}

export interface NavigationOptions {
  /** `false` shows the page at once. */
  animated?: boolean;
}

/** Addresses begin with "/" and carry a query. Every call rejects when it could not be done. */
export interface Navigation {
  /** Resolves with the way to the opened page once that page is ready. */
  push(url: string, options?: NavigationOptions): Promise<PageChannel>;
  redirect(url: string, options?: NavigationOptions): Promise<void>;
  /** Closes every page, tabs included. */
  relaunch(url: string): Promise<void>;
  /** Reaches the five tab pages only, and without a query. */
  switchTab(url: string): Promise<void>;
  back(delta?: number, options?: NavigationOptions): Promise<void>;
  /** Fetches the code of pages that are likely to be next, once there is nothing else to do. */
  preload(urls: readonly string[]): void;
  /** The live pages, bottom to top. */
  pages(): readonly PageRef[];
  /** The way from a page to the one that opened it. */
  opener(page: object): PageChannel;
}

// --- Events --------------------------------------------------------------------------------------------------------

export interface WindowSize {
  windowWidth: number;
  windowHeight: number;
}

export interface AppEvents {
  on(event: string, listener: (payload: unknown) => void): void;
  off(event: string, listener: (payload: unknown) => void): void;
  emit(event: string, payload?: unknown): void;
  /** Each answers with the way to stop listening. */
  onShow(listener: () => void): () => void;
  onHide(listener: () => void): () => void;
  onResize(listener: (size: WindowSize) => void): () => void;
  /** Height of the on-screen keyboard, 0 when it closes. */
  onKeyboard(listener: (height: number) => void): () => void;
}

// --- Messages ------------------------------------------------------------------------------------------------------

export interface ToastOptions {
  title: string;
  icon?: 'none' | 'success';
  durationMs?: number;
}

export interface ModalOptions {
  title?: string;
  content?: string;
  confirmText?: string;
  cancelText?: string;
  showCancel?: boolean;
  confirmColor?: string;
}

export interface PickerOption {
  text: string;
  value: string;
}

export interface PickerOptions {
  title: string;
  /** Where each wheel stands at first. */
  value: readonly string[];
  /** The wheels, left to right. What one offers may depend on where those before it stand. */
  columns(chosen: readonly string[]): PickerOption[][];
}

export interface Messages {
  /** Takes the place of the toast or loading indicator before it, and outlives the page that showed it. */
  toast(options: ToastOptions): void;
  hideToast(): void;
  showLoading(options: { title: string; mask?: boolean }): void;
  hideLoading(): void;
  modal(options: ModalOptions): Promise<{ confirm: boolean; cancel: boolean }>;
  /** Rejects with a text that contains "cancel" when nothing was chosen. */
  actionSheet(options: {
    title?: string;
    items: string[];
    colors?: string[];
    cancelText?: string;
  }): Promise<{ tapIndex: number }>;
  /** One value a wheel, or `null` when nothing was chosen. Lists, times and dates are in `pickers.ts`. */
  pick(options: PickerOptions): Promise<string[] | null>;
  /** Rejects when the viewer cannot be opened. The phone says so itself, and a caller need not wait for it. */
  previewImages(options: { urls: string[]; current?: number }): Promise<void>;
  hideKeyboard(): void;
  /** A screen reader says it, each part in its language; nothing is to be seen. For what changes without the keyboard moving there. */
  announce(parts: readonly SpokenPart[]): void;
}

export interface SpokenPart {
  text: string;
  lang?: string | undefined;
}

// --- Sound, pictures, files ------------------------------------------------------------------------------------------

export interface AudioEvents {
  canplay: void;
  play: void;
  pause: void;
  stop: void;
  ended: void;
  timeupdate: void;
  /** `recovery`: the stream broke, and its file is being fetched instead. */
  waiting: void | { recovery: true };
  seeking: void;
  seeked: void;
  error: { errCode: number; errMsg: string };
}

/** One sound. Several listeners an event; no event after `destroy`; times in seconds. */
export interface AudioContext {
  src: string;
  startTime: number;
  autoplay: boolean;
  loop: boolean;
  volume: number;
  playbackRate: number;
  obeyMuteSwitch: boolean;
  sessionCategory?: string;
  readonly currentTime: number;
  /** 0 while unknown. */
  readonly duration: number;
  readonly buffered: number;
  readonly paused: boolean;
  play(): void;
  pause(): void;
  /** Ends at position 0 with a "stop" event. */
  stop(): void;
  seek(seconds: number): void;
  destroy(): void;
  on<E extends keyof AudioEvents>(event: E, listener: (payload: AudioEvents[E]) => void): void;
  /** Without a listener: removes all of that event. */
  off<E extends keyof AudioEvents>(event: E, listener?: (payload: AudioEvents[E]) => void): void;
}

export interface RecorderOptions {
  /** The take ends by itself after this time, with a normal stop event. 60 s without it. */
  durationMs?: number;
  sampleRate?: number;
  numberOfChannels?: number;
  encodeBitRate?: number;
  /** What the app would like; the file says what it is. */
  format?: string;
}

export interface RecorderEvents {
  /** Once the microphone is really open. */
  start: void;
  stop: { tempFilePath: string; durationMs: number };
  /** "stop:fail …" answers a stop that could not be done; "…auth deny" a refused microphone. */
  error: { errMsg: string };
}

/** The one recorder of the phone. Every `stop` is answered once, by a stop event or by an error that begins with "stop:fail". */
export interface Recorder {
  /** Throws while a take is running. */
  start(options: RecorderOptions): void;
  stop(): void;
  on<E extends keyof RecorderEvents>(event: E, listener: (payload: RecorderEvents[E]) => void): void;
  off<E extends keyof RecorderEvents>(event: E, listener?: (payload: RecorderEvents[E]) => void): void;
}

export interface VideoSource {
  src: string;
  /** Seconds. */
  startTime: number;
  autoplay: boolean;
}

export interface VideoEvents {
  /** A file without a picture has a width and height of 0. */
  loadedmetadata: { duration: number; width?: number; height?: number };
  play: void;
  /** Never before an end. */
  pause: void;
  ended: void;
  /** The position, in seconds and whole milliseconds. */
  timeupdate: number;
  error: { errMsg: string };
  /** Also when the person leaves it by the system's own means. */
  fullscreenchange: { fullScreen: boolean };
}

/** One video. No event after `destroy`. */
export interface VideoPlayer {
  play(): void;
  pause(): void;
  seek(seconds: number): void;
  rate(rate: number): void;
  /** `direction` 0 is upright and 90 on the side; without it the picture follows the phone. */
  requestFullScreen(direction?: 0 | 90): Promise<void>;
  exitFullScreen(): void;
  on<E extends keyof VideoEvents>(event: E, listener: (payload: VideoEvents[E]) => void): void;
  destroy(): void;
}

/** Anything that stands on a page and was drawn: elements are looked up inside it only, since ids repeat from page to page. */
export interface Drawn {
  $el: unknown;
}

export interface CanvasArea {
  x: number;
  y: number;
  width: number;
  height: number;
  /** Size of the picture that is made of the area. */
  destWidth: number;
  destHeight: number;
}

/** One unit is one CSS pixel; the element gets its size from its styles, and is empty after a change of it. */
export interface Canvas {
  readonly context: CanvasRenderingContext2D;
  readonly width: number;
  readonly height: number;
  loadImage(path: string): Promise<CanvasImageSource & { width: number; height: number }>;
  /** A temporary PNG file of the area. */
  exportPng(area: CanvasArea): Promise<string>;
}

interface Media {
  createAudio(): AudioContext;
  recorder: Recorder;
  /** For `view/VideoView.vue`, which hands the player to its page. */
  video(element: HTMLVideoElement, source: VideoSource): VideoPlayer;
  /** `undefined` when the page has no such element. */
  canvas(page: Drawn, id: string): Canvas | undefined;
  /** Has pictures at hand, when the phone is idle, for pages that are likely to come. */
  keepPictures?(addresses: readonly string[]): Promise<void>;
  /** Has one at hand that is wanted now; answers nothing where it already is. */
  keepPicture?(address: string): Promise<void> | undefined;
}

export type PhotoSource = 'album' | 'camera';

export interface ChooseImagesOptions {
  count?: number;
  sourceType?: PhotoSource[];
}

export interface ImageInfo {
  path: string;
  width: number;
  height: number;
}

export interface Files {
  /**
   * Temporary paths, and the names of those pictures that cannot be read. Rejects with a text that contains "cancel" when the person chose
   * nothing.
   */
  chooseImages(options?: ChooseImagesOptions): Promise<{ paths: string[]; unreadable?: string[] }>;
  chooseFile?(options: { extensions: string[] }): Promise<{ path: string; name: string; size: number }>;
  info(path: string): Promise<{ size: number }>;
  remove(path: string): Promise<void>;
  /** Moves a temporary file to where it survives a restart; the new path begins with "_doc/". */
  keep(path: string): Promise<string>;
  /** Removes all that was kept. */
  clear(): Promise<void>;
  imageInfo(path: string): Promise<ImageInfo>;
  /** Answers where the picture went: "chosen" is where the person wanted it in a sheet of the system. Where it becomes a file, that has the name. */
  saveToAlbum?(path: string, name?: string): Promise<'album' | 'downloads' | 'chosen'>;
}

// --- Device --------------------------------------------------------------------------------------------------------

export interface SystemInfo {
  windowWidth: number;
  windowHeight: number;
  screenHeight: number;
  statusBarHeight: number;
  safeAreaInsets: { top: number; bottom: number };
  /** "ios", "android" or "web". */
  platform: string;
  osName: string;
  osVersion: string;
  system: string;
  brand: string;
  appVersion: string;
  appVersionCode: string;
}

export interface ShareContent {
  kind: 'text' | 'image';
  title?: string;
  summary?: string;
  link?: string;
  imagePath?: string;
}

export type Permission = 'granted' | 'denied' | 'undetermined';

export interface Device {
  systemInfo(): SystemInfo;
  /** From which revision of its sources the app was built, and when. */
  buildMark?: { revision: string; time: string };
  /** Called in answer to a tap: a text that must still be fetched is given as its promise. */
  setClipboard(text: string | Promise<string>): Promise<void>;
  share?(content: ShareContent): Promise<void>;
  vibrate?(): void;
  keepScreenOn?(on: boolean): void;
  lockPortrait?(): void;
  /** Lets the screen turn with the phone, until the next `lockPortrait`. */
  unlockOrientation?(): void;
  dial?(number: string): Promise<void>;
  /** Opens an address outside the app. */
  openOutside?(url: string): Promise<void>;
  openAppSettings?(): Promise<void>;
  /** As systems say it that have no better way to ask. */
  notificationAuthorization?(): string;
  /** The app runs in the browser that WeChat has within itself. */
  insideWechat?: boolean;
  microphonePermission?(): Permission;
  prefersReducedMotion(): boolean;
  /** How many times larger than usual the learner has set the type. */
  typeScale(): number;
}

/** The installed package that the app runs from. */
interface AppPackage {
  /** "app." and letters and digits; a build that was started by a developer has another form. */
  id: string;
  versionName: string;
  versionCode: string;
}

/** Puts a downloaded package in the place of the one that runs. */
export interface PackageInstaller {
  /** Lasts as long as it needs, unlike the downloads of `Http`. */
  download(request: {
    url: string;
    /** Where the file is wanted; the answer says where it is. */
    path: string;
    timeoutMs: number;
    retries: number;
  }): Task<{ statusCode: number; path: string }>;
  /** Of a file's address, which has a scheme. */
  fileInfo(address: string): Promise<{ size: number; sha1: string }>;
  /** Rejects when the package does not fit this app. */
  install(path: string): Promise<void>;
  remove(path: string): Promise<void>;
  restart(): void;
}

interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

export type Shape =
  | (Box & { kind: 'rectangle'; color: string; radius?: number })
  | (Box & {
      kind: 'text';
      text: string;
      color: string;
      /** Pixels. */
      size: number;
      bold?: boolean;
      align?: 'left' | 'center' | 'right';
      /** A line that is too long is cut, unless the text may wrap. */
      wraps?: boolean;
    });

/** A transparent sheet over the whole screen, above every page. Measured in pixels from its upper left corner. */
export interface NativeView {
  /** Draws over what is there. */
  draw(shapes: readonly Shape[]): void;
  clear(): void;
  show(fadeMs: number): void;
  hide(fadeMs: number): void;
  close(): void;
  /** One listener at a time. */
  onTap(listener: ((point: { x: number; y: number }) => void) | null): void;
}

export interface WindowStyle {
  /** "default": the system draws a title bar of its own over the page. */
  titleBar?: string;
}

/** A real phone's system below the app. Development builds can put a simulated Android or iOS here. */
export interface NativeRuntime {
  readonly os: 'Android' | 'iOS';
  appPackage?(): AppPackage;
  installer?: PackageInstaller;
  createView?(name: string): NativeView;
  /** The system's own first-run privacy prompt was accepted (Android). */
  privacyPromptAccepted?(): boolean;
  isAppInstalled?(app: { packageName: string; action: string }): boolean;
  wechat?: {
    /** A one-time code and no profile. */
    authorize(): Promise<{ code: string }>;
    shareImage(image: { path: string; scene: string }): Promise<void>;
  };
  /** Hands an order to a wallet app. Rejects when it was not paid, also when the person gave up. */
  requestPayment?(payment: { provider: 'wxpay' | 'alipay'; orderInfo: unknown }): Promise<void>;
  /** One of the app's own native plugins, by name. */
  plugin?(name: string): unknown;
  /** A file's place in the phone's file system; empty when there is none. */
  resolvePath?(path: string): string;
  /** Of the native window that shows the page on top. */
  windowStyle?(): WindowStyle;
  /** Android's own classes. */
  android?: AndroidSystem;
  /** Where sound comes from and goes to on iOS. */
  audioSession?: IosAudioSession;
}
