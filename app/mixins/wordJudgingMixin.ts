import { defineComponent } from 'vue';
import { platform } from '../../platform/current';
import type { ToastOptions } from '../../platform/platform';
import { fresh } from '../../platform/view/fresh';
import JudgeBar from '../components/judging/JudgeBar.vue';
import JudgeHead from '../components/judging/JudgeHead.vue';
import JudgeList from '../components/judging/JudgeList.vue';
import { quietly } from '../utils/audio/quietly';
import { type WordAudioSource, wordAudioUrl } from '../utils/audio/wordAudioUrl';
import { readDrillSettings } from '../utils/learning/drillSettings';
import type { Verdict } from '../utils/learning/judging/judging';
import { pageOpenFailed } from '../utils/navigation/pageOpenFailed';
import { safeGetStorage, safeSetStorage } from '../utils/storage/safeStorage';
import { leftToPage } from './leftToPage';
import { oneSoundMixin } from './oneSoundMixin';

/** What the mixin asks of its page. */
export interface WordJudgingHost {
  /** Where the page's switch "自动下一组" is stored. */
  autoNextKey: string;
  /** Nothing is left to do in this group, and another one follows. */
  isGroupDone(): boolean;
  nextGroup(): unknown;
}

/** Long enough to see the last verdict take its colour. */
const AUTO_NEXT_MS = 350;

/** For pages on which words are judged a group at a time: their settings, their sound, and the step to the next group by itself. */
export const wordJudgingMixin = defineComponent({
  components: { JudgeBar, JudgeHead, JudgeList },
  directives: { fresh },
  mixins: [oneSoundMixin],
  data: () => ({
    pageVisible: true,
    audioSpeed: 1,
    speedSwipe: true,
    /** An unknown word opens its card. */
    speedAutoCard: true,
    autoNext: false,
    cancelAutoNext: (): void => {},
    scrollTop: 0,
  }),
  computed: {
    /** Every page gives itself. */
    judgingHost: (): WordJudgingHost => leftToPage('judgingHost'),
  },
  onLoad() {
    this.autoNext = safeGetStorage(platform.storage, this.judgingHost.autoNextKey) === 1;
  },
  onShow() {
    this.pageVisible = true;
    this.applyDisplaySettings();
  },
  onHide() {
    this.pageVisible = false;
    this.cancelAutoNext();
  },
  onUnload() {
    this.pageVisible = false;
  },
  methods: {
    applyDisplaySettings() {
      const settings = readDrillSettings(platform.storage);
      this.audioSpeed = settings?.audioSpeed ?? this.audioSpeed;
      this.speedSwipe = settings?.speedSwipe ?? this.speedSwipe;
      this.speedAutoCard = settings?.speedAutoCard ?? this.speedAutoCard;
    },
    toggleAuto() {
      this.$haptic.light();
      this.autoNext = !this.autoNext;
      this.cancelAutoNext();
      safeSetStorage(platform.storage, this.judgingHost.autoNextKey, this.autoNext ? 1 : '');
    },
    scheduleAutoNext() {
      const host = this.judgingHost;
      const mayGoOn = (): boolean => this.autoNext && this.pageVisible && host.isGroupDone();
      this.cancelAutoNext();
      if (mayGoOn()) this.cancelAutoNext = this.later(() => mayGoOn() && host.nextGroup(), AUTO_NEXT_MS);
    },
    /** After a verdict that was saved. Who is sent to a card finds the same group on coming back. */
    followVerdict(verdict: Verdict, cardAddress: string) {
      if (verdict === 'known' || !this.speedAutoCard) this.scheduleAutoNext();
      else if (this.pageVisible) platform.nav.push(cardAddress).catch(pageOpenFailed);
    },
    playAudio(word: WordAudioSource & { jp: string; kana: string }, failure: ToastOptions) {
      this.$haptic.light();
      if (!word.jp) return;
      const fail = (): void => {
        this.killAudio();
        platform.ui.toast(failure);
      };
      try {
        const audio = this.playSound(wordAudioUrl(word, word.kana || word.jp));
        audio.on('error', fail);
        audio.on('ended', this.killAudio);
        quietly(() => (audio.playbackRate = this.audioSpeed));
      } catch {
        fail();
      }
    },
  },
});
