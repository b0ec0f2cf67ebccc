/*
 * Listening is followed on two levels: the material that is open, and the stretch of sound now
 * playing. Either can exist without the other, and what a call leaves unsaid is filled from the
 * open material or, for page labels, from the page. A stretch ends in `pause`, which is also run
 * by starting a new one, by a cut and by leaving the material, so a slice is recorded before the
 * exit event. Opening another material leaves the former one first.
 */
import { textOf } from '../text/textOf';
import { type AnalyticsEvent, clampDuration, type TrackOptions } from './analyticsEvent';
import type { Tracker } from './tracker';

/** "scene", "video", "article" or "walkman". */
type ContentType = string;
type MaterialId = string | number;

interface AnalyticsListenMaterial {
  contentType: ContentType;
  materialId: string;
  pageKey: string;
  pageRole: string;
  played: boolean;
  repeated: boolean;
  recorded: boolean;
  openedAtMs: number;
}

type PlaySlice = Pick<AnalyticsListenMaterial, 'contentType' | 'materialId' | 'pageKey'> & { startedAtMs: number };

export type ListenOptions = Pick<TrackOptions, 'pageKey' | 'pageRole' | 'props'>;

const DEFAULT_PAGE = 'listen_player';
const SHORTEST_SLICE_MS = 500;

/** One open listening material, and in it one stretch of listening at a time. */
export class ListenTracking {
  open: AnalyticsListenMaterial | null = null;
  playing: PlaySlice | null = null;

  constructor(private readonly tracker: Tracker) {}

  openMaterial(contentType: ContentType, materialId: MaterialId, options: ListenOptions = {}): AnalyticsEvent | null {
    if (!this.tracker.isActive()) return null;
    const page = this.tracker.page();
    const id = textOf(materialId);
    const pageKey = options.pageKey || page?.pageKey || DEFAULT_PAGE;
    const pageRole = options.pageRole || page?.pageRole || 'learn';
    // Opening the same material again under the same page key is passed over, so its flags and
    // opening time survive. Under another page key it counts as left and opened anew.
    if (this.#isOpen(contentType, id) && this.open?.pageKey === pageKey) return null;
    if (this.open) this.exit();

    const openedAtMs = this.tracker.now();
    this.open = {
      contentType,
      materialId: id,
      pageKey,
      pageRole,
      played: false,
      repeated: false,
      recorded: false,
      openedAtMs,
    };
    // A listening page takes over the labels of the material, replacing what it had; pages of
    // other modules keep theirs.
    if (page?.module === 'listen') {
      Object.assign(page, { mode: contentType, targetType: contentType || 'material', targetId: id });
    }
    return this.#record('listen_material_open', this.open, { props: options.props });
  }

  repeat(contentType = '', materialId: MaterialId = '', options: ListenOptions = {}): AnalyticsEvent | null {
    if (!this.tracker.isActive()) return null;
    const subject = this.#subject(contentType, materialId, options.pageKey);
    if (this.open?.materialId === subject.materialId) this.open.repeated = true;
    const pageRole = options.pageRole || this.open?.pageRole || 'learn';
    return this.#record('listen_repeat_start', { ...subject, pageRole }, { props: options.props });
  }

  play(contentType = '', materialId: MaterialId = '', pageKey = ''): void {
    // Ends the former stretch before anything else, even when nothing may be recorded now, so that
    // two stretches never share time.
    this.pause();
    if (!this.tracker.isActive()) return;
    const subject = this.#subject(contentType, materialId, pageKey);
    if (this.open?.materialId === subject.materialId) this.open.played = true;
    this.playing = { ...subject, startedAtMs: this.tracker.now() };
    this.#record('listen_play_start', subject);
  }

  pause(): void {
    const isActive = this.tracker.isActive();
    const slice = this.playing;
    // Cleared before the checks, so a second pause finds no slice and the same time is not told
    // twice.
    this.playing = null;
    if (!isActive || !slice) return;
    const durationMs = clampDuration(this.tracker.now() - slice.startedAtMs);
    // A stretch whose clamped length is under the limit is dropped, though its listen_play_start
    // has already been recorded.
    if (durationMs >= SHORTEST_SLICE_MS) this.#record('listen_play_slice', slice, { durationMs });
  }

  /** Tells what was heard so far; the sound goes on. */
  cut(): void {
    const slice = this.playing;
    this.pause();
    // The copy was taken before `pause` cleared `playing`. Only the starting time is new, and no
    // second listen_play_start is recorded.
    if (slice && this.tracker.isActive()) this.playing = { ...slice, startedAtMs: this.tracker.now() };
  }

  exit(contentType = '', materialId: MaterialId = '', options: ListenOptions = {}): AnalyticsEvent | null {
    this.pause();
    const material = this.open;
    const id = textOf(materialId) || material?.materialId || '';
    // Without arguments the open material is meant. Naming another one leaves `open` as it is,
    // though the stretch has already been ended above.
    if (!material || !this.#isOpen(contentType || material.contentType, id)) return null;
    this.open = null;
    const { played, repeated, recorded } = material;
    const pageKey = options.pageKey || material.pageKey;
    const pageRole = options.pageRole || material.pageRole;
    // The flags go out as 0 or 1; the caller's props come last and win over a flag of the same
    // name.
    return this.#record(
      'listen_material_exit',
      { ...material, pageKey, pageRole },
      { props: { played: Number(played), repeated: Number(repeated), recorded: Number(recorded), ...options.props } },
    );
  }

  #isOpen(contentType: ContentType, materialId: string): boolean {
    return this.open?.contentType === contentType && this.open.materialId === materialId;
  }

  /** What is not said is that of the open material. */
  #subject(contentType: ContentType, materialId: MaterialId, pageKey = ''): Omit<PlaySlice, 'startedAtMs'> {
    // Each part falls back by itself: with only a content type given, the id is still that of the
    // open material.
    return {
      contentType: contentType || this.open?.contentType || '',
      materialId: textOf(materialId) || this.open?.materialId || '',
      pageKey: pageKey || this.open?.pageKey || this.tracker.page()?.pageKey || DEFAULT_PAGE,
    };
  }

  #record(
    eventName: string,
    { contentType, materialId, pageKey, pageRole = 'learn' }: Omit<PlaySlice, 'startedAtMs'> & { pageRole?: string },
    { durationMs = 0, props = {} }: { durationMs?: number; props?: Record<string, unknown> | undefined } = {},
  ): AnalyticsEvent | null {
    return this.tracker.record(eventName, 'listen', {
      pageKey,
      pageRole,
      mode: contentType,
      targetType: contentType || 'material',
      targetId: materialId,
      durationMs,
      props: { content_type: contentType, material_id: materialId, ...props },
    });
  }
}
