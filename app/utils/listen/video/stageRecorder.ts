import { platform } from '../../../../platform/current';
import type { ListenRecordingRow } from '../../../../contract/listeningAnswers';
import { listenApi } from '../../../api/listenApi';
import { haptics } from '../../haptics';
import { readToken } from '../../login/storedLogin';
import { type FieldsOf, isGiven, recordOf, recordsOf } from '../../records/fields';
import { toast } from '../../toast';
import { duckPlaybackVolume } from '../../voiceCapture/duckPlaybackVolume';
import type { ListenedMaterial } from '../playback/listenedMaterial';
import { type LocalRecordingResult, type TakePhase, TakeRecorder, type TakeRequest } from '../takes/takeRecorder';
import type { VideoStage } from './videoStage';

export const recordButtonLabels = {
  idle: '开始跟读录音',
  starting: '取消录音启动',
  recording: '停止跟读录音',
  saving: '正在保存录音',
} as const satisfies Record<TakePhase, string>;

interface StageRecorderHost {
  stage: VideoStage;
  material: ListenedMaterial;
  /** For a take that ended without a file. */
  emptyText: string;
  isReferencePlaying(): boolean;
  onSaved(take: LocalRecordingResult): void;
}

/** Records the learner over a video that goes on playing. A sound without a picture is turned down meanwhile, a video is not. */
export class StageRecorder {
  readonly #recorder: TakeRecorder;
  #restoreVolume: (() => void) | undefined;

  constructor(private readonly host: StageRecorderHost) {
    const { stage, material } = host;
    const duck = (): void => {
      this.#restoreVolume?.();
      this.#restoreVolume = this.isBusy ? duckPlaybackVolume(stage.player.audio) : undefined;
    };
    this.#recorder = new TakeRecorder({
      survivesRefusedStop: true,
      isReferencePlaying: host.isReferencePlaying,
      onBegin: duck,
      onEnd: duck,
      onStarted: () => material.recordingStarted(),
      onStopRefused: () => toast('停止录音失败，请再次点击'),
      onSaved(take, { lineId }) {
        material.recorded(take.duration, lineId);
        host.onSaved(take);
      },
      onLost(loss) {
        if (loss !== 'dropped') toast(loss === 'empty' ? host.emptyText : '录音失败，请检查麦克风权限');
      },
    });
    stage.player.events.on('audioCreated', duck);
    stage.player.events.on('play', () => this.markReferencePlayback());
    stage.events.on('hidden', () => this.#recorder.interrupt());
  }

  get phase(): TakePhase {
    return this.#recorder.state.phase;
  }

  get isBusy(): boolean {
    return this.phase !== 'idle';
  }

  /** The record button. `prepare` is asked only when a take would begin, and answers nothing where none can. */
  toggle(prepare: () => TakeRequest | undefined): void {
    const recorder = this.#recorder;
    if (!this.host.stage.visibility.isVisible) return;
    haptics.medium();
    if (this.phase === 'saving') return;
    if (recorder.isDraining) return toast('录音尚未结束，请退出本页后重试');
    const request = this.isBusy ? { key: recorder.state.key, lineId: 0 } : prepare();
    recorder.unblock();
    if (request) recorder.toggle(request);
  }

  markReferencePlayback(): void {
    this.#recorder.markReferencePlayback();
  }
}

/** The recordings that the server keeps of a media; none where it cannot be asked, which the request layer has said. */
export async function fetchServerRecordings(mediaId: number): Promise<FieldsOf<ListenRecordingRow>[]> {
  if (!mediaId || !readToken(platform.storage)) return [];
  const answer = await listenApi.recordings({ media_id: mediaId }).catch(() => undefined);
  return recordsOf<ListenRecordingRow>(recordOf<{ list: ListenRecordingRow[] }>(answer?.data).list);
}

export const roundedScore = (score: unknown): number | undefined =>
  isGiven(score) ? Math.round(Number(score)) || 0 : undefined;
