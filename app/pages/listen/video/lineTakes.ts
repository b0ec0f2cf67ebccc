/*
 * Keeps the learner's takes for the lines of a video and plays them back in a sheet. The recorder
 * hands over each finished take, while the server's recordings are merged in after the lines have
 * loaded; a take made on this page wins over them. Takes are stored by line index, and that index,
 * as text, is also the key for recorder and player. Every change to a take goes through one
 * private method, which deletes the temporary file that is no longer needed.
 */
import { nextTick, reactive } from 'vue';
import { listenApi } from '../../../api/listenApi';
import { whileLocked } from '../../../utils/async/whileLocked';
import { haptics } from '../../../utils/haptics';
import type { ListenedMaterial } from '../../../utils/listen/playback/listenedMaterial';
import { type TakePlayback, TakePlayer } from '../../../utils/listen/takes/takePlayer';
import type { LocalRecordingResult } from '../../../utils/listen/takes/takeRecorder';
import { removeTakeFile } from '../../../utils/voiceCapture/take';
import { fetchServerRecordings, roundedScore, StageRecorder } from '../../../utils/listen/video/stageRecorder';
import type { VideoStage } from '../../../utils/listen/video/videoStage';
import { wordIn } from '../../../utils/records/fields';
import { nextStep } from '../../../utils/lists/nextStep';
import { positiveId } from '../../../utils/records/positiveId';
import { playTime } from '../../../utils/time/durationText';
import { toast } from '../../../utils/toast';
import type { VideoPlayback } from './videoPlayback';

export interface LineTake {
  /** A temporary file, or the address of a recording on the server. */
  path: string;
  /** Seconds; 0 where unknown. */
  duration: number;
  /** Absent for a take of this page; 0 where the server gave none. */
  serverId?: number;
}

const myRecSpeeds = [0.75, 1, 1.25, 1.5];
const LOAD_LIMIT_MS = 4000;

export const fmtRecDur = ({ duration }: LineTake): string => playTime(Math.round(duration));

/** One take for each line, by the line's index, and the sheet in which one is heard. Takes of this page go with it. */
export class LineTakes {
  readonly state = reactive({
    takes: {} as Partial<Record<number, LineTake>>,
    /** Only recordings on the server have one. */
    scores: {} as Partial<Record<number, number>>,
    /** The line in the sheet; −1 while it is closed. */
    myRecIdx: -1,
    myRecSpeed: 1,
    deleting: false,
  });
  readonly recorder: StageRecorder;
  readonly #player = new TakePlayer({ unplayableText: '录音回放失败，请重试', loadLimitMs: LOAD_LIMIT_MS });
  readonly #playback: VideoPlayback;

  constructor(host: { stage: VideoStage; material: ListenedMaterial; playback: VideoPlayback; isCardOpen(): boolean }) {
    const { stage, material, playback, isCardOpen } = host;
    this.#playback = playback;
    this.recorder = new StageRecorder({
      stage,
      material,
      emptyText: '录音文件生成失败，请重试',
      isReferencePlaying: () => playback.isActive || isCardOpen(),
      onSaved: (take) => this.#keep(take),
    });
    stage.events.on('hidden', () => this.#player.stop());
  }

  /**
   * While the sheet is closed this asks for the key '-1', which no take has.
   */
  get playback(): TakePlayback {
    return this.#player.playbackOf(String(this.state.myRecIdx));
  }

  get errorText(): string {
    return this.#player.errorOf(String(this.state.myRecIdx));
  }

  /** For lines that have just been loaded. */
  async restoreRecordings(mediaId: number): Promise<void> {
    const { state } = this;
    // Kept to notice a change of lines during the request. If the list is another one by then, the
    // rows no longer fit its indexes and are skipped.
    const lines = this.#playback.state.subtitles;
    this.clear();
    for (const row of await fetchServerRecordings(mediaId)) {
      // Asking for an id above 0 keeps a line without an id from matching a row without one.
      const index = lines.findIndex(({ id }) => id > 0 && id === positiveId(row.line_id));
      const [path, earlier] = [wordIn(row, 'audio_url'), state.takes[index]];
      // A take without a serverId was made here, perhaps while the request ran, and must not be
      // overwritten.
      const isRecordedHere = earlier !== undefined && earlier.serverId === undefined;
      if (index < 0 || !path || isRecordedHere || lines !== this.#playback.state.subtitles) continue;
      state.takes[index] = {
        path,
        duration: Number(row.duration_ms) / 1000 || earlier?.duration || 0,
        serverId: positiveId(row.id) || earlier?.serverId || 0,
      };
      // A row without a score leaves the one from an earlier row of the same line in place.
      state.scores[index] = roundedScore(row.score) ?? state.scores[index];
    }
  }

  toggleRecord(): void {
    this.recorder.toggle(() => {
      const { subtitles, currentSubIdx } = this.#playback.state;
      const lineId = subtitles[currentSubIdx]?.id;
      if (!lineId) return void toast('当前句无法跟读');
      // The old score belongs to the take that is about to be replaced.
      this.state.scores[currentSubIdx] = undefined;
      this.#player.stop();
      // #keep turns this key back into the index, so the take lands on the line where it began
      // even if the current line has moved on.
      return { key: String(currentSubIdx), lineId };
    });
  }

  open(index: number): void {
    if (!this.state.takes[index]) return toast('暂无录音');
    this.#playback.pause();
    // Has to be set before togglePlay, which looks up the take by it.
    this.state.myRecIdx = index;
    this.togglePlay();
  }

  close(): void {
    this.#player.close();
    this.state.myRecIdx = -1;
  }

  togglePlay(): void {
    const { takes, myRecIdx } = this.state;
    const take = takes[myRecIdx];
    // A take that is still loading counts as playing, so a second tap calls it off. Starting one
    // is refused while the recorder is busy.
    if (this.playback === 'playing' || this.playback === 'loading') this.#player.pause();
    else if (take && !this.recorder.isBusy) this.#player.toggle({ ...take, key: String(myRecIdx) });
  }

  cycleSpeed(): void {
    this.state.myRecSpeed = nextStep(myRecSpeeds, this.state.myRecSpeed);
    this.#player.setRate(this.state.myRecSpeed);
  }

  /** Without the jump the take would go to another line, and replace the one that it has. */
  reRecord(jumpTo: (index: number) => boolean): void {
    // Read first, because close sets it to −1.
    const index = this.state.myRecIdx;
    this.close();
    // The recording starts one tick later, when the jump has taken effect, since toggleRecord
    // takes the line from currentSubIdx.
    if (jumpTo(index)) void nextTick(() => this.toggleRecord());
    else toast('当前句无法跟读');
  }

  async remove(): Promise<void> {
    const { state } = this;
    const index = state.myRecIdx;
    const take = state.takes[index];
    haptics.light();
    await whileLocked(state, 'deleting', async () => {
      try {
        // The server goes first, so a failed request leaves take and score as they were. A take of
        // this page has no serverId and needs no request.
        if (take?.serverId) await listenApi.deleteRecording({ id: take.serverId });
      } catch {
        return toast('删除失败');
      }
      // Another take may have come to this line during the request, and that one must stay.
      if (state.takes[index] !== take) return;
      if (state.myRecIdx === index) this.close();
      this.#replace(index, undefined);
      state.scores[index] = undefined;
      toast('已删除');
    });
  }

  clear(): void {
    this.close();
    // Goes through #replace so that the temporary files are deleted too. The sheet is closed
    // before that, so none of them is still being played.
    for (const index of Object.keys(this.state.takes)) this.#replace(Number(index), undefined);
    this.state.scores = {};
  }

  #keep({ key, path, duration }: LocalRecordingResult): void {
    this.#replace(Number(key), { path, duration });
    // The server's rows may have come while the take ran.
    this.state.scores[Number(key)] = undefined;
    toast('录音已保存');
  }

  #replace(index: number, take: LineTake | undefined): void {
    const former = this.state.takes[index];
    // A server recording is an address and not a file of this phone. The comparison of paths
    // spares a file that the new take uses itself.
    if (former && former.serverId === undefined && former.path !== take?.path) removeTakeFile(former.path);
    this.state.takes[index] = take;
  }
}
