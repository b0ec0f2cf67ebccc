import { analytics } from '../../analytics/analytics';

interface ListenAnalyticsMeta {
  contentType: 'scene' | 'article' | 'video';
  pageKey: string;
  pageRole: string;
  /** Told with all that is told of the material. */
  props?: Record<string, unknown>;
}

/** What one page tells of the material it plays. The server makes the learner's history of it. */
export class ListenedMaterial {
  #isPlaying = false;
  /** `materialId` is empty for a page that was opened without one. */
  private readonly meta: ListenAnalyticsMeta & { materialId: string };

  constructor(meta: ListenAnalyticsMeta) {
    this.meta = { ...meta, materialId: '' };
  }

  /** For a page that learns from its address what it plays; before `open`. */
  countAs(contentType: ListenAnalyticsMeta['contentType']): void {
    this.meta.contentType = contentType;
  }

  open(id: number, props = this.meta.props): void {
    this.meta.materialId = id ? String(id) : '';
    const { contentType, materialId, pageKey, pageRole } = this.meta;
    if (materialId) analytics.openListenMaterial(contentType, materialId, { pageKey, pageRole, props });
  }

  /** Begins a stretch of listening, unless one is running. */
  play(): void {
    if (this.#isPlaying) return;
    this.#isPlaying = true;
    analytics.startListenPlay(this.meta.contentType, this.meta.materialId, this.meta.pageKey);
  }

  pause(): void {
    if (this.#isPlaying) analytics.pauseListenPlay();
    this.#isPlaying = false;
  }

  repeat(loopMode?: string): void {
    const { contentType, materialId, pageKey, pageRole } = this.meta;
    const props = { ...this.meta.props, ...(loopMode && { loop_mode: loopMode }) };
    analytics.trackListenRepeat(contentType, materialId, { pageKey, pageRole, props });
  }

  recordingStarted(): void {
    this.#trackTake('listen_record_start', 0);
  }

  /** `lineId` is 0 for a take that is of no single line. */
  recorded(seconds: number, lineId: number): void {
    analytics.markListenRecorded();
    this.#trackTake('listen_record_finish', Math.round(seconds * 1000), lineId ? { line_id: lineId } : {});
  }

  exit(): void {
    const { contentType, materialId, pageKey, pageRole, props } = this.meta;
    this.pause();
    if (materialId) analytics.exitListenMaterial(contentType, materialId, { pageKey, pageRole, props });
  }

  #trackTake(eventName: string, durationMs: number, more: object = {}): void {
    const { contentType, materialId, pageKey, pageRole } = this.meta;
    analytics.track(eventName, 'listen', {
      pageKey,
      pageRole,
      mode: contentType,
      targetType: contentType,
      targetId: materialId,
      durationMs,
      props: { content_type: contentType, material_id: materialId, ...this.meta.props, ...more },
    });
  }
}
