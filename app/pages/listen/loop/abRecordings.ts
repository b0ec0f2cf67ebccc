/*
 * Records takes over the loop, lists them with those of the server, and plays and deletes them. A
 * take goes from the recorder to `#save`, which keeps its file, writes its row to storage and puts
 * it on top of the list. The storage key names learner and media; fetching and saving compare it
 * again after their wait, so a late result does not land in another list. `fetchRecordings` has to
 * run first, since it sets the media id for that key.
 */
import { reactive } from 'vue';
import type { ListenRecordingRow } from '../../../../contract/listeningAnswers';
import { platform } from '../../../../platform/current';
import { listenApi } from '../../../api/listenApi';
import { haptics } from '../../../utils/haptics';
import type { ListenedMaterial } from '../../../utils/listen/playback/listenedMaterial';
import { TakePlayer } from '../../../utils/listen/takes/takePlayer';
import type { LocalRecordingResult } from '../../../utils/listen/takes/takeRecorder';
import { removeTakeFile } from '../../../utils/voiceCapture/take';
import { fetchServerRecordings, roundedScore, StageRecorder } from '../../../utils/listen/video/stageRecorder';
import type { VideoStage } from '../../../utils/listen/video/videoStage';
import { accountIdOf, readUserInfo } from '../../../utils/login/storedLogin';
import { type FieldsOf, parsed, recordsOf, textIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { safeGetStorage, safeSetStorage } from '../../../utils/storage/safeStorage';
import { minuteText } from '../../../utils/time/timeText';
import { toast } from '../../../utils/toast';

export interface AbRecording {
  id: string;
  /** Made on this phone. */
  local: boolean;
  /** Its file and its row outlive the page. */
  saved: boolean;
  audio_url: string;
  duration_ms: number;
  time_text: string;
  score?: number;
}

interface RecordingsHost {
  stage: VideoStage;
  material: ListenedMaterial;
  isReferencePlaying(): boolean;
  /** Before a take begins. */
  onBegin(): void;
  /** Before one is played. */
  pauseMedia(): void;
}

const TAKE_LIMIT_MS = 120_000;
/**
 * A path that begins so is taken as kept already and is not kept twice.
 */
const KEPT_PREFIX = '_doc/';

/**
 * The score may come under either name, and `score` goes first. A duration that is missing or no
 * number becomes 0.
 */
const readRow = (row: FieldsOf<ListenRecordingRow>, local: boolean): AbRecording => ({
  id: textIn(row, 'id'),
  local,
  saved: true,
  audio_url: textIn(row, 'audio_url'),
  duration_ms: Number(row.duration_ms) || 0,
  time_text: textIn(row, 'time_text'),
  score: roundedScore(row.score ?? row.overall_score),
});

const readStored = (key: string): AbRecording[] =>
  key ? recordsOf<AbRecording>(parsed(safeGetStorage(platform.storage, key))).map((row) => readRow(row, true)) : [];

/** Answers whether the list is stored so. */
const changeStored = (key: string, change: (rows: AbRecording[]) => AbRecording[]): boolean =>
  key !== '' && safeSetStorage(platform.storage, key, change(readStored(key)));

/** The takes that were spoken over the loop. They stay on the phone, for each learner and media. */
export class AbRecordings {
  /** Those of this phone first, the newest on top. */
  readonly state = reactive({ recordings: [] as AbRecording[], showRecList: false });
  readonly recorder: StageRecorder;
  readonly #player = new TakePlayer({ unplayableText: '回放失败' });
  #mediaId = 0;

  constructor(private readonly host: RecordingsHost) {
    this.recorder = new StageRecorder({
      ...host,
      emptyText: '未获取到录音，请重试',
      onSaved: (take) => void this.#save(take),
    });
    host.stage.events.on('hidden', () => this.#player.stop());
  }

  isPlaying({ id }: AbRecording): boolean {
    return this.#player.playbackOf(id) === 'playing';
  }

  async fetchRecordings(mediaId: number): Promise<void> {
    this.#mediaId = mediaId;
    const key = this.#storageKey();
    // The takes of this phone are shown at once, before the server has answered.
    this.state.recordings = readStored(key);
    const rows = await fetchServerRecordings(mediaId);
    // Learner or media may have changed during the wait, and these rows would then stand in the
    // wrong list.
    if (key === this.#storageKey()) this.state.recordings.push(...rows.map((row) => readRow(row, false)));
  }

  /** The take carries the key of its list: it belongs to whoever began it. */
  toggleRecord(): void {
    this.recorder.toggle(() => {
      if (!this.host.stage.player.isPlayable) return void toast('音视频未就绪，暂时无法跟读');
      this.host.onBegin();
      this.#player.stop();
      return { key: this.#storageKey(), lineId: 0, limitMs: TAKE_LIMIT_MS };
    });
  }

  openRecList(): void {
    haptics.light();
    this.state.showRecList = true;
  }

  closeRecList(): void {
    this.#player.stop();
    this.state.showRecList = false;
  }

  togglePlay({ id, audio_url }: AbRecording): void {
    haptics.light();
    if (this.recorder.isBusy || !audio_url) return;
    this.host.pauseMedia();
    // Any state but idle counts as running, so a second tap stops the take.
    if (this.#player.playbackOf(id) === 'idle') this.#player.toggle({ path: audio_url, key: id, duration: 0 });
    else this.#player.stop();
  }

  async deleteRecording(row: AbRecording): Promise<void> {
    const others = (rows: AbRecording[]) => rows.filter(({ id }) => id !== row.id);
    // A local take that was not saved has no row to remove, so it counts as gone at once. A
    // request that fails counts as false, and then the file, the list and the player are left as
    // they are.
    const isGone = row.local
      ? !row.saved || changeStored(this.#storageKey(), others)
      : await listenApi.deleteRecording({ id: positiveId(row.id) }).catch(() => false);
    if (!isGone) return toast('删除失败');
    if (this.#player.playbackOf(row.id) !== 'idle') this.#player.stop();
    // Done after the row has gone from storage, so that no stored row is left pointing to a
    // missing file.
    if (row.local) removeTakeFile(row.audio_url);
    this.state.recordings = others(this.state.recordings);
    toast('已删除');
  }

  /** Nothing leads to the files of takes that could not be stored. */
  dispose(): void {
    for (const { saved, audio_url } of this.state.recordings) if (!saved) removeTakeFile(audio_url);
  }

  #storageKey(): string {
    const userId = positiveId(accountIdOf(readUserInfo(platform.storage)));
    // Learner 7 and media 42 give ab_recordings_u7_m42. Without a learner's id the key is empty,
    // and `changeStored` refuses it.
    return userId ? `ab_recordings_u${userId}_m${this.#mediaId}` : '';
  }

  /** Also when the page has closed while the file was being kept. */
  async #save({ key, path, duration }: LocalRecordingResult): Promise<void> {
    // If the file cannot be kept, this is empty: the row then uses the path it came with and is
    // not stored.
    const kept = path.startsWith(KEPT_PREFIX) ? path : await platform.files.keep(path).catch(() => '');
    const row: AbRecording = {
      id: `local_${Date.now()}_${Math.random().toString(36).slice(2, 8)}`,
      local: true,
      saved: true,
      audio_url: kept || path,
      duration_ms: Math.round(duration * 1000),
      time_text: minuteText(Date.now() / 1000),
    };
    // Asked after the wait, since another learner may have logged in meanwhile. Two empty keys
    // also match: the take is then listed for the visit but not stored.
    const isSameLearner = key === this.#storageKey();
    row.saved = isSameLearner && kept !== '' && changeStored(key, (rows) => [row, ...rows]);
    if (!isSameLearner || this.host.stage.visibility.disposed) {
      // The take will not be listed on this page, so without a stored row nothing would lead to
      // its file.
      if (!row.saved) removeTakeFile(row.audio_url);
      return;
    }
    this.state.recordings.unshift(row);
    toast(row.saved ? '录音已保存' : '录音可回放，未能保存到本机');
  }
}
