import { defineComponent, markRaw } from 'vue';
import { platform } from '../../../platform/current';
import PlayOnceStrip from '../../components/exam/listening/PlayOnceStrip.vue';
import { audioIdentityOf } from '../../utils/exam/listening/audioCheckpoints';
import {
  PlayOnceAudio,
  type PlayOnceState,
  type PlayOnceStatus,
  type PlayOnceTrack,
} from '../../utils/exam/listening/playOnceAudio';
import { assumed } from './assumed';
import type { ExamSession } from './examSessionMixin';

interface PlayOnceRules {
  /** A question without a recording counts as one whose recording has failed. */
  failsWithoutAudio: boolean;
  /** A recording that has failed is tried again when the page comes back into sight, and not only by a tap. */
  retriesOnShow: boolean;
}

/**
 * The sound of a whole paper's listening section. The recording of the question on screen plays by itself while the page is in sight and
 * its guide has been confirmed, and until it has ended or failed the learner stays in the section. The page lists this after
 * `examSessionMixin`, and draws `<play-once-strip :status="audioStatus" :time="…audioSeconds…" @retry="retryLockedAudio" />`.
 */
export const playOnceAudioMixin = ({ failsWithoutAudio, retriesOnShow }: PlayOnceRules) =>
  defineComponent({
    components: { PlayOnceStrip },
    mixins: [assumed<ExamSession>()],
    data: () => ({
      playOnce: null as PlayOnceAudio | null,
      playOnceState: { status: 'none', seconds: 0 } as PlayOnceState,
    }),
    computed: {
      /** What is to be heard now. */
      audioCue(): { track: PlayOnceTrack | null; audible: boolean } {
        const { question, sessionId } = this;
        if (!this.isFullPaperMode || !this.rendererReady || !question) return { track: null, audible: false };
        const { audio_url: url, audio_duration_sec: durationSec } = question;
        return {
          track: { sessionId, identity: audioIdentityOf(question), url, durationSec },
          audible: this.examPageVisible && !this.examSectionGuidePending,
        };
      },
      audioStatus(): PlayOnceStatus {
        const { status } = this.playOnceState;
        return status === 'none' && failsWithoutAudio && this.audioCue.track ? 'failed' : status;
      },
      audioSeconds(): number {
        return this.playOnceState.seconds;
      },
      navigationLocked(): boolean {
        return this.audioStatus === 'ready' || this.audioStatus === 'playing';
      },
    },
    watch: {
      audioCue({ track, audible }: { track: PlayOnceTrack | null; audible: boolean }) {
        const player = this.playOnce;
        if (track) player?.load(track);
        if (!audible) player?.pause();
        else if (retriesOnShow || this.audioStatus !== 'failed') player?.play();
      },
    },
    onLoad() {
      const player = new PlayOnceAudio({
        createAudio: () => platform.media.createAudio(),
        onState: (state) => (this.playOnceState = state),
        onError: (error) => console.error(`[exam/${this.examPage.returnPage}] audio error`, error),
      });
      this.playOnce = markRaw(player);
    },
    /** At once: a phone that closes the app leaves no time for a watcher. */
    onHide() {
      this.playOnce?.pause();
    },
    onUnload() {
      this.playOnce?.release();
      this.playOnce = null;
    },
    methods: {
      retryLockedAudio() {
        if (this.question?.audio_url) this.playOnce?.play();
        else platform.ui.toast({ title: '音频尚未加载，请稍后重试' });
      },
      mayLeaveSection(): boolean {
        if (this.navigationLocked) platform.ui.toast({ title: '音频播放中，播完后可切换题型', durationMs: 1800 });
        return !this.navigationLocked;
      },
    },
  });
