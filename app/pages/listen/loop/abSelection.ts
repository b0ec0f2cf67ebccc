/*
 * Keeps the learner's choice of a stretch as reactive state laid over the sentence ranges that
 * come from the host's lines and duration. A tap or a drag writes `abSet`, from which `range` is
 * recomputed, and `#commit` sends that range to the server and tells the host. Times loaded from
 * the server count only while nothing has been chosen. `loadAbSetting` has to run before a choice
 * is committed, since it sets the media id that the choice is saved under.
 */
import { computed, reactive } from 'vue';
import { clamp } from '../../../../contract/arithmetic';
import type { AbSetting } from '../../../../contract/listeningAnswers';
import type { Rect } from '../../../../platform/view/measure';
import { listenApi } from '../../../api/listenApi';
import { change, whenChanged } from '../../../utils/async/lastChange';
import { haptics } from '../../../utils/haptics';
import { type TimedLine } from '../../../utils/listen/video/timedLine';
import { recordOf } from '../../../utils/records/fields';
import { finiteNumber } from '../../../utils/records/numbers';
import { toast } from '../../../utils/toast';
import {
  type AbRange,
  type AbSentenceRange,
  type Endpoint,
  reconcileAbRange,
  sentenceRangesOf,
  snapAbRange,
  withDragged,
  withTapped,
} from './abRange';

/**
 * Loading waits on this key and saving registers under it, so both must build it alike.
 */
const thingOf = (mediaId: number): string => `stretch of ${mediaId}`;

interface SelectionHost {
  lines(): readonly TimedLine[];
  /** Seconds; 0 while unknown. */
  duration(): number;
  isRecording(): boolean;
  isDisposed(): boolean;
  /** The learner has chosen another stretch. */
  onEdited(): void;
  onDragCancelled(): void;
}

interface Drag {
  endpoint: Endpoint;
  /**
   * Undefined when the drag began from the default or the saved stretch; `cancelDrag` puts it back
   * as it was.
   */
  before: AbRange | undefined;
  clientX: number;
  /** It is measured after the finger has gone down, and may come after it has lifted. */
  track?: Rect;
  /**
   * Lets `startDrag` finish the drag itself when the finger lifted before the track was measured.
   */
  hasLifted: boolean;
}

/** The stretch that is repeated: chosen by taps and handles, and kept on the server. */
export class AbSelection {
  readonly state = reactive({
    /** Absent until there is a stretch other than the default one. */
    abSet: undefined as AbRange | undefined,
    /** What the server has, until the learner chooses. */
    savedTimes: undefined as Pick<AbRange, 'a' | 'b'> | undefined,
    /** Which end a tap on a sentence sets. */
    selectingEndpoint: 'a' as Endpoint,
  });
  readonly #ranges = computed(() => sentenceRangesOf(this.host.lines(), this.host.duration()));
  /**
   * A choice takes precedence over saved times. Both are fitted to the current sentence ranges, so
   * the result follows when lines or duration change.
   */
  readonly #range = computed(() => {
    const { abSet, savedTimes } = this.state;
    return abSet ? reconcileAbRange(this.sentenceRanges, abSet) : snapAbRange(this.sentenceRanges, savedTimes);
  });
  #mediaId = 0;
  /**
   * Set as soon as a drag starts and never cleared, so that a slow answer from the server cannot
   * replace what the learner is doing.
   */
  #isTouched = false;
  #drag: Drag | undefined;

  constructor(private readonly host: SelectionHost) {}

  get sentenceRanges(): AbSentenceRange[] {
    return this.#ranges.value;
  }

  /** Absent while no line has times. */
  get range(): AbRange | undefined {
    return this.#range.value;
  }

  get isDragging(): boolean {
    return this.#drag !== undefined;
  }

  async loadAbSetting(mediaId: number): Promise<void> {
    this.#mediaId = mediaId;
    try {
      await whenChanged(thingOf(mediaId));
      const saved = recordOf<AbSetting>((await listenApi.getAbSetting({ media_id: mediaId })).data);
      const [a, b] = [finiteNumber(saved.a_ms), finiteNumber(saved.b_ms)];
      // Both ends must be finite and in order, or nothing is taken over. A saved 1500 and 4000
      // become 1.5 and 4 seconds.
      if (!this.#isTouched && a !== null && b !== null && a >= 0 && b > a)
        this.state.savedTimes = { a: a / 1000, b: b / 1000 };
    } catch (failure) {
      console.error('[listen/loop] loadAbSetting 失败', failure);
    }
  }

  chooseEndpoint(endpoint: Endpoint): void {
    this.cancelDrag();
    this.state.selectingEndpoint = endpoint;
    haptics.light();
  }

  selectSentence(index: number): void {
    if (this.#isRefused()) return;
    if (!this.sentenceRanges.some((one) => one.index === index)) return toast('这句时间待补充，暂不可选');
    this.cancelDrag();
    this.state.abSet = withTapped(this.sentenceRanges, this.range!, this.state.selectingEndpoint, index);
    // The next tap sets the end, so two taps in a row choose a whole stretch. It stays at "b"
    // until `chooseEndpoint` or `resetAB` changes it.
    this.state.selectingEndpoint = 'b';
    this.#commit();
    haptics.light();
  }

  async startDrag(
    endpoint: Endpoint,
    clientX: number,
    measureTrack: () => Promise<Rect | null | undefined>,
  ): Promise<void> {
    if (this.#isRefused()) return;
    if (!this.range) return toast('暂无可选句子，请等待台词时间补充');
    if (this.host.duration() <= 0) return toast('正在读取媒体时长，请稍后重试');
    this.cancelDrag();
    this.#isTouched = true;
    const drag: Drag = { endpoint, before: this.state.abSet, clientX, hasLifted: false };
    this.#drag = drag;
    const track = await measureTrack();
    // While the track was being measured this drag may have been cancelled, or another begun;
    // identity tells them apart.
    if (this.#drag !== drag) return;
    // A width of 0 would be divided by in `onDrag`, so the drag is called off and the old stretch
    // restored.
    if (!track?.width) return this.cancelDrag();
    drag.track = track;
    if (drag.hasLifted) this.endDrag(drag.clientX);
    else this.onDrag(drag.clientX);
  }

  onDrag(clientX: number): void {
    const drag = this.#drag;
    if (!drag) return;
    drag.clientX = clientX;
    if (!drag.track || !this.range) return;
    // With the track at 20 and 200 wide, a finger at 70 gives a share of 0.25, which is second 30
    // of 120. Beyond either edge the share stays at 0 or 1.
    const share = clamp((clientX - drag.track.left) / drag.track.width, 0, 1);
    this.state.abSet = withDragged(this.sentenceRanges, this.range, drag.endpoint, share * this.host.duration());
  }

  endDrag(clientX: number): void {
    const drag = this.#drag;
    if (!drag) return;
    this.onDrag(clientX);
    drag.hasLifted = true;
    // The drag is kept open until the measurement arrives; `startDrag` then calls this again with
    // the last position.
    if (!drag.track) return;
    this.#drag = undefined;
    this.#commit();
  }

  cancelDrag(): void {
    if (!this.#drag) return;
    this.state.abSet = this.#drag.before;
    this.#drag = undefined;
    this.host.onDragCancelled();
  }

  resetAB(): void {
    haptics.light();
    if (this.#isRefused()) return;
    this.cancelDrag();
    // Saved times go too, or `range` would fall back to them. What `#commit` then stores is the
    // default stretch.
    Object.assign(this.state, { abSet: undefined, savedTimes: undefined, selectingEndpoint: 'a' });
    this.#commit();
    toast('已重置');
  }

  #isRefused(): boolean {
    if (this.host.isRecording()) toast('请先停止跟读再调整选段');
    return this.host.isRecording();
  }

  #commit(): void {
    const { range } = this;
    this.#isTouched = true;
    if (!range) return;
    // Taken now, so that a later load of another medium does not redirect this save.
    const media_id = this.#mediaId;
    change<AbSetting>({
      thing: thingOf(media_id),
      to: { a_ms: Math.round(range.a * 1000), b_ms: Math.round(range.b * 1000) },
      send: async (times) => void (await listenApi.saveAbSetting({ media_id, ...times, mode: 'ab' })),
    }).catch(() => this.host.isDisposed() || toast('AB 片段保存失败，请重试'));
    this.host.onEdited();
  }
}
