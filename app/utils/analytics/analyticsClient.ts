/*
 * Turns calls from the pages and the app's show and hide into events, and puts them in a stored
 * queue for the user of the moment. The events made here go through record, which checks the user,
 * adds the session and filters the props; exam and listening tracking reach it through the tracker
 * they are given. The open page, the foreground flag and the slice start are shared in the
 * closure. activeUser clears them when it meets another account, so it has to run before they are
 * read. From onAppShow to onAppHide, timers close slices and send the queue.
 */
import type { KeyValueStore } from '../../../platform/platform';
import { textOf } from '../text/textOf';
import {
  type AnalyticsEvent,
  type AnalyticsModule,
  clampDuration,
  makeAnalyticsId,
  redactAnalyticsProps,
  type TrackOptions,
} from './analyticsEvent';
import { AnalyticsQueue, type SendBatch } from './analyticsQueue';
import { AppSession } from './appSession';
import { type ExamSessionOptions, ExamTracking } from './examTracking';
import { type ListenOptions, ListenTracking } from './listenTracking';
import type { AnalyticsPageState, Tracker } from './tracker';

interface AnalyticsProviders {
  storage: Pick<KeyValueStore, 'get' | 'set'>;
  /** Rejects unless the server has accepted the batch. */
  sendBatch?: SendBatch;
  hasConsent?(): boolean;
  /** Empty when nobody is logged in. */
  getUserId(): string;
  getAppMeta?(): { platform: string; app_version: string };
  now?(): number;
}

type PageEntry = Pick<TrackOptions, 'pageRole' | 'mode' | 'examType' | 'targetType' | 'targetId'> & {
  module?: AnalyticsModule;
};

const FLUSH_AT_EVENTS = 10;
const FLUSH_INTERVAL_MS = 15_000;
const SLICE_INTERVAL_MS = 60_000;
const SHORTEST_SLICE_MS = 1000;
const SHORTEST_STAY_MS = 500;

const toSeconds = (milliseconds: number): number => Math.floor(milliseconds / 1000);

/**
 * Records what a learner does and for how long, and sends it in batches. Without consent or a login it does nothing at all. One client
 * lives as long as the process.
 */
export function createAnalyticsClient({
  storage,
  sendBatch,
  hasConsent = () => true,
  getUserId,
  getAppMeta = () => ({ platform: '', app_version: '' }),
  now = () => Date.now(),
}: AnalyticsProviders) {
  // Stays set through a logout, so a learner who logs in again keeps the open records, while a
  // different one makes the client forget them.
  let lastUser = '';
  let page: AnalyticsPageState | null = null;
  let foreground = false;
  // 0 while no slice is running.
  let sliceStartedAtMs = 0;
  let timers: ReturnType<typeof setInterval>[] = [];

  // page is handed over as a function because the variable is replaced on each page change; a
  // plain value would stay null.
  const tracker: Tracker = { isActive: () => Boolean(activeUser()), now, page: () => page, record };
  const queue = new AnalyticsQueue(storage, sendBatch, activeUser);
  const session = new AppSession(storage);
  const exam = new ExamTracking(tracker);
  const listen = new ListenTracking(tracker);

  /** Empty while nothing may be recorded. */
  function activeUser(): string {
    let user = '';
    try {
      user = hasConsent() ? getUserId().trim() : '';
    } catch {
      // Whoever cannot be asked has not agreed.
    }
    if (user && user !== lastUser) {
      if (lastUser) forgetOpenRecords();
      lastUser = user;
    }
    return user;
  }

  /** What one user began must not end in the queue of another. */
  function forgetOpenRecords(): void {
    page = null;
    exam.open = null;
    listen.open = null;
    listen.playing = null;
    // Time already run belongs to the user before, so the new one starts at this moment if the app
    // is in front.
    sliceStartedAtMs = foreground ? now() : 0;
  }

  function record(
    eventName: string,
    module: AnalyticsModule,
    options: TrackOptions = {},
    occurredAtMs = now(),
  ): AnalyticsEvent | null {
    const user = activeUser();
    if (!user) return null;
    // An event can come before any onAppShow and still needs a session id.
    if (!session.id) session.resolve(user, now());
    const event: AnalyticsEvent = {
      event_id: makeAnalyticsId('ev', now()),
      event_name: eventName,
      app_session_id: session.id,
      occurred_at: toSeconds(occurredAtMs),
      module: module || 'app',
      page_key: options.pageKey ?? '',
      page_role: options.pageRole ?? '',
      mode: options.mode ?? '',
      exam_type: options.examType ?? '',
      target_type: options.targetType ?? '',
      target_id: textOf(options.targetId),
      duration_ms: eventName === 'share_button_click' ? 0 : clampDuration(options.durationMs ?? 0),
      props: redactAnalyticsProps(options.props),
    };
    // Not awaited, so that tracking never holds up a page; flush turns a failed sending into an
    // answer instead of a rejection.
    if (queue.add(user, event) >= FLUSH_AT_EVENTS) void queue.flush();
    return event;
  }

  function recordStay(): void {
    // A start of 0 means that the app is hidden or the stay was already recorded by onAppHide.
    if (!page?.startedAtMs) return;
    const { module, startedAtMs, ...options } = page;
    const durationMs = clampDuration(now() - startedAtMs);
    if (durationMs >= SHORTEST_STAY_MS) record('page_stay', module, { ...options, durationMs });
  }

  /** A slice that is too short to be told goes on, so that its time is not lost. */
  function closeForegroundSlice(): void {
    const endedAtMs = now();
    const durationMs = clampDuration(endedAtMs - sliceStartedAtMs);
    // Returning here leaves the start untouched, so when a timer finds only 600 ms, the next slice
    // includes them.
    if (!foreground || !sliceStartedAtMs || durationMs < SHORTEST_SLICE_MS) return;
    const props = { slice_start_at: toSeconds(sliceStartedAtMs), slice_end_at: toSeconds(endedAtMs) };
    record('app_foreground_slice', 'app', { durationMs, props }, endedAtMs);
    // The next slice begins exactly where this one ended, without a gap or an overlap.
    sliceStartedAtMs = endedAtMs;
  }

  function stopTimers(): void {
    timers.forEach(clearInterval);
    timers = [];
  }

  return {
    track(eventName: string, module: AnalyticsModule, options: TrackOptions = {}): AnalyticsEvent | null {
      // Has to come before page is read: on a change of account it clears the page, whose key
      // would otherwise end up in the new user's event.
      const isActive = Boolean(activeUser());
      const pageKey = options.pageKey || page?.pageKey;
      const pageRole = options.pageRole || page?.pageRole;
      return isActive ? record(eventName, module, { ...options, pageKey, pageRole }) : null;
    },

    onAppShow(): void {
      const user = activeUser();
      if (!user) return;
      const startedAtMs = now();
      foreground = true;
      sliceStartedAtMs = startedAtMs;
      // Only a stay that was stopped with 0 gets a new start; a second show without a hide keeps
      // the running one.
      if (page) page.startedAtMs ||= startedAtMs;
      if (session.resolve(user, startedAtMs) === 'new') {
        record('app_session_start', 'app', { props: { is_resume: 0, ...getAppMeta() } });
      }
      // Without this, a second show without a hide would leave the earlier timers running beside
      // the new ones.
      stopTimers();
      // Consent or login can end while the timers run, so each tick asks again before it acts.
      const whileActive = (act: () => unknown) => () => void (activeUser() && act());
      timers = [
        setInterval(whileActive(closeForegroundSlice), SLICE_INTERVAL_MS),
        setInterval(
          whileActive(() => queue.flush()),
          FLUSH_INTERVAL_MS,
        ),
      ];
      void queue.flush();
    },

    onAppHide(): void {
      if (!foreground) return;
      const user = activeUser();
      // Must come before foreground is set to false, since a slice is closed only while the app is
      // in front.
      closeForegroundSlice();
      recordStay();
      // The page itself stays open, so that onAppShow can go on timing it.
      if (page) page.startedAtMs = 0;
      // Only players that stop with the app have said so by now: an article is also heard with the phone in the pocket.
      listen.cut();
      foreground = false;
      sliceStartedAtMs = 0;
      stopTimers();
      session.hide(user, now());
      void queue.flush();
    },

    enterPage(pageKey: string, entry: PageEntry): void {
      if (!activeUser()) return;
      const { module = 'app', pageRole = '', mode = '', examType = '', targetType = '', targetId } = entry;
      // Results and statistics of the exam still belong to it; choosing another one does not.
      if (module !== 'exam' || pageRole === 'select') exam.exit({ pageKey: page?.pageKey });
      if (page?.pageKey !== pageKey) recordStay();
      // A page opened while the app is hidden waits with 0 until onAppShow gives it a start.
      const startedAtMs = foreground ? now() : 0;
      page = { pageKey, module, pageRole, mode, examType, targetType, targetId: textOf(targetId), startedAtMs };
    },

    leavePage(pageKey = ''): void {
      // Called for its effect only: after a change of account the page is forgotten here and no
      // stay is recorded.
      activeUser();
      // A late call from a page that has already been replaced must not close the one that is open
      // now.
      if (!page || (pageKey && pageKey !== page.pageKey)) return;
      recordStay();
      page = null;
    },

    startExamSession: (options: ExamSessionOptions) => exam.start(options),
    recordExamAnswer: (options: ExamSessionOptions = {}) => exam.answer(options),
    exitExamSession: (options: ExamSessionOptions = {}) => exam.exit(options),
    finishExamSession: (options: ExamSessionOptions) => exam.finish(options),

    openListenMaterial: (contentType: string, materialId: string | number, options?: ListenOptions) =>
      listen.openMaterial(contentType, materialId, options),
    trackListenRepeat: (contentType?: string, materialId?: string | number, options?: ListenOptions) =>
      listen.repeat(contentType, materialId, options),
    exitListenMaterial: (contentType?: string, materialId?: string | number, options?: ListenOptions) =>
      listen.exit(contentType, materialId, options),
    startListenPlay: (contentType?: string, materialId?: string | number, pageKey?: string) =>
      listen.play(contentType, materialId, pageKey),
    pauseListenPlay: () => listen.pause(),
    markListenRecorded(): void {
      if (listen.open) listen.open.recorded = true;
    },

    flush: () => queue.flush(),
    getSessionId: () => session.id,
    // Hands out a copy, so that a caller cannot change the open session through it.
    getActiveExamSession: () => exam.open && { ...exam.open },
    getActiveListenMaterial: () => listen.open && { ...listen.open },
    getQueue: () => queue.of(activeUser()),
  };
}

export type AnalyticsClient = ReturnType<typeof createAnalyticsClient>;
