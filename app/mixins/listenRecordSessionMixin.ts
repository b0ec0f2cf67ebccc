import { defineComponent, markRaw, reactive } from 'vue';
import { platform } from '../../platform/current';
import type { AudioContext } from '../../platform/platform';
import { registerAppHideShowHooks } from '../utils/appHooks';
import type { ListenedMaterial } from '../utils/listen/playback/listenedMaterial';
import { ReferencePlayer } from '../utils/listen/playback/referencePlayer';
import { TakePlayer } from '../utils/listen/takes/takePlayer';
import { type LocalRecordingResult, TakeRecorder } from '../utils/listen/takes/takeRecorder';
import { removeTakeFile } from '../utils/voiceCapture/take';
import { ListenWordLookup, type TappedWord } from '../utils/listen/wordLookup';
import { duckPlaybackVolume } from '../utils/voiceCapture/duckPlaybackVolume';
import { leftToPage } from './leftToPage';

/** What the mixin asks of its page. */
export interface ListenRecordHost {
  material: ListenedMaterial;
  /** Words of this list count as kept. */
  vocab: readonly { text: string }[];
  /** Whether a sound of the page's own is heard. */
  isSounding(): boolean;
  /** The page's own player, which is turned down during a take. */
  ownAudio(): AudioContext | undefined;
  /** Before a take is played. */
  pausePlay(): void;
}

const lossTexts = {
  dropped: '',
  unstartable: '无法启动录音',
  failed: '录音失败，请重试',
  empty: '录音失败，请重试',
} as const;

const toast = (title: string): void => void (title && platform.ui.toast({ title }));

/** The players, recorder and word card of one page, tied to one another. The page can be asked once it stands. */
function openSession(page: { listenRecordHost: ListenRecordHost }) {
  /** The last take of each key. */
  const takes = reactive<Record<string, LocalRecordingResult>>({});
  let restoreVolume: (() => void) | undefined;
  /** Turns the players down while the microphone is open and up again after it; also for a player that is new. */
  const duckWhileRecording = (): void =>
    reference.withTrueVolume((audio) => {
      restoreVolume?.();
      restoreVolume = recorder.isBusy ? duckPlaybackVolume([audio, page.listenRecordHost.ownAudio()]) : undefined;
    });

  const words = new ListenWordLookup();
  const myRecording = new TakePlayer();
  const reference: ReferencePlayer = new ReferencePlayer({
    failureText: '音频播放失败，请重试',
    onWanted: () => myRecording.stop(),
    onCreated: duckWhileRecording,
    onSound: () => recorder.markReferencePlayback(),
  });
  const recorder: TakeRecorder = new TakeRecorder({
    isReferencePlaying: () => page.listenRecordHost.isSounding() || words.state.showCard || reference.isActive,
    onBegin() {
      myRecording.stop();
      duckWhileRecording();
    },
    onStarted: () => page.listenRecordHost.material.recordingStarted(),
    onStopRefused: () => toast('停止录音失败，请再次点击停止'),
    onEnd: duckWhileRecording,
    onSaved(take, { lineId }) {
      const replaced = takes[take.key];
      if (replaced && replaced.path !== take.path) removeTakeFile(replaced.path);
      takes[take.key] = take;
      page.listenRecordHost.material.recorded(take.duration, lineId);
      toast('录音已保存');
    },
    onLost: (loss) => toast(lossTexts[loss]),
  });
  /** Plays, pauses or resumes the take of this key. */
  const playMyRecording = (key: string): void => {
    const take = takes[key];
    if (!take) return toast('暂无录音');
    if (recorder.isBusy) return;
    page.listenRecordHost.pausePlay();
    myRecording.toggle(take);
  };
  return markRaw({ takes, words, myRecording, reference, recorder, duckWhileRecording, playMyRecording });
}

export type ListenSession = ReturnType<typeof openSession>;

const sessions = new WeakMap<object, ListenSession>();

/** For a page's own `data`, which is made before that of the mixin can be read. */
export function listenSessionOf(page: object): ListenSession {
  const session = sessions.get(page) ?? openSession(page as { listenRecordHost: ListenRecordHost });
  sessions.set(page, session);
  return session;
}

/** Hear, speak after, hear oneself, look a word up. Takes stay on the phone and go with the page. */
export const listenRecordSessionMixin = defineComponent({
  data: (page) => ({ session: listenSessionOf(page), offAppHide: () => {} }),
  computed: {
    /** Every page gives itself. */
    listenRecordHost: (): ListenRecordHost => leftToPage('listenRecordHost'),
  },
  onLoad() {
    this.offAppHide = registerAppHideShowHooks(() => this.session.recorder.interrupt());
  },
  onShow() {
    this.session.recorder.unblock();
  },
  onHide() {
    this.session.recorder.interrupt();
    this.session.words.close();
  },
  onUnload() {
    const { recorder, words, reference, myRecording, takes } = this.session;
    this.offAppHide();
    words.close();
    recorder.interrupt();
    platform.ui.hideLoading();
    reference.destroy();
    myRecording.stop();
    for (const { path } of Object.values(takes)) removeTakeFile(path);
  },
  methods: {
    lookupWord(word: TappedWord) {
      const text = word.text.trim();
      if (!text) return;
      this.$haptic.light();
      this.session.recorder.markReferencePlayback();
      const inBook = this.listenRecordHost.vocab.some((item) => item.text.trim() === text);
      this.session.words.lookupWord({ ...word, text, inBook });
    },
  },
});
