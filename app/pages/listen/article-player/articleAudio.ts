import { platform } from '../../../../platform/current';
import type { AudioContext } from '../../../../platform/platform';
import { quietly } from '../../../utils/audio/quietly';
import { StallWatch } from '../../../utils/audio/stallWatch';

/** "real": the file of the whole article. "sentence": a sentence's own file. "tts": its text, read by the server. */
export type ArticleSource = { mode: 'real'; url: string } | { mode: 'sentence' | 'tts'; url: string; index: number };

interface ArticleAudioListeners {
  onCreated(): void;
  onPlay(): void;
  onReady(): void;
  onProgress(): void;
  onEnded(): void;
  /** The context is gone by then. */
  onError(mode: ArticleSource['mode'] | undefined): void;
}

/** The one sound context of the article player, and what it holds. */
export class ArticleAudio {
  context: AudioContext | undefined;
  source: ArticleSource | undefined;
  #speed = 1;
  /** A share of a clip can be sought only when its length is known. */
  #pendingSeek: { seconds: number } | { fraction: number } | undefined;
  readonly #stalls = new StallWatch(() => this.time);

  constructor(private readonly listeners: ArticleAudioListeners) {}

  get duration(): number {
    return this.context?.duration ?? 0;
  }

  get time(): number {
    return Math.max(0, this.context?.currentTime || 0);
  }

  /** The sentence whose file or speech it holds; −1 for none. */
  get clipIndex(): number {
    return this.source && this.source.mode !== 'real' ? this.source.index : -1;
  }

  setSpeed(speed: number): void {
    this.#speed = speed;
    quietly(() => this.context && (this.context.playbackRate = speed));
  }

  /** Goes to a place in a source, which it loads unless it holds it. */
  cue(source: ArticleSource, place: { seconds: number } | { fraction: number }): void {
    const context = this.context ?? this.#create();
    const isNew = this.source?.url !== source.url;
    this.source = source;
    this.#pendingSeek = place;
    if (isNew) context.src = source.url;
    this.setSpeed(this.#speed);
    // Just after a change of source, the length may still be that of the clip before.
    if (!(isNew && 'fraction' in place && place.fraction > 0)) this.#applyPendingSeek();
  }

  play(): void {
    this.#stalls.start();
    quietly(() => this.context?.play());
  }

  pause(): void {
    this.#stalls.stop();
    quietly(() => this.context?.pause());
  }

  release(): void {
    const { context } = this;
    this.#stalls.stop();
    this.context = undefined;
    this.source = undefined;
    this.#pendingSeek = undefined;
    quietly(() => context?.stop());
    quietly(() => context?.destroy());
  }

  #create(): AudioContext {
    const context = platform.media.createAudio();
    const { listeners } = this;
    this.context = context;
    const reactions = {
      play: () => listeners.onPlay(),
      ended: () => {
        this.#stalls.stop();
        listeners.onEnded();
      },
      canplay: () => {
        listeners.onReady();
        this.#applyPendingSeek();
      },
      timeupdate: () => {
        this.#applyPendingSeek();
        if (!(this.#pendingSeek && 'fraction' in this.#pendingSeek)) listeners.onProgress();
      },
      error: () => {
        const mode = this.source?.mode;
        this.release();
        listeners.onError(mode);
      },
    };
    for (const event of Object.keys(reactions) as (keyof typeof reactions)[]) {
      context.on(event, () => void (this.context === context && reactions[event]()));
    }
    listeners.onCreated();
    return context;
  }

  /** A seek that is refused is tried again at the next event. */
  #applyPendingSeek(): void {
    const [place, { context, duration }] = [this.#pendingSeek, this];
    if (!place || !context || ('fraction' in place && duration <= 0)) return;
    quietly(() => {
      context.seek(Math.max(0, 'fraction' in place ? duration * place.fraction : place.seconds));
      this.#pendingSeek = undefined;
    });
  }
}
