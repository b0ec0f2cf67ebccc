import { defineComponent } from 'vue';
import { platform } from '../../../platform/current';
import { Latest } from '../../utils/async/latest';
import { fetchScoreDetail, type ScoreFields } from '../../utils/exam/results/scoreDetail';
import { returnToExamList } from '../../utils/exam/routing/examReturns';
import { handInSession } from '../../utils/exam/session/sessionRecords';

/**
 * The result of the session in the page's address. The page calls `fetchResult` once it has read its own query, and derives what it shows
 * from `result`, which is empty until the answer comes.
 */
export const examResultMixin = defineComponent({
  data: () => ({
    sessionId: '',
    result: {} as ScoreFields,
    resultLoadFailed: false,
    resultLoads: new Latest(),
    shareOpen: false,
  }),
  computed: {
    /** Override. Handing in a session that has ended changes nothing, and makes up for a hand-in that was lost. */
    handsInFirst: (): boolean => true,
    isLoaded(): boolean {
      return Object.keys(this.result).length > 0;
    },
  },
  onLoad({ session_id }) {
    this.sessionId = session_id ?? '';
  },
  /** The answering page still lies below. */
  onBackPress(): boolean {
    this.goBack();
    return true;
  },
  onUnload() {
    this.resultLoads.drop();
  },
  methods: {
    async fetchResult(): Promise<void> {
      const isCurrent = this.resultLoads.begin();
      const { sessionId, handsInFirst } = this;
      this.resultLoadFailed = !sessionId;
      if (!sessionId) return;
      try {
        if (handsInFirst) await handInSession(sessionId);
        if (!isCurrent()) return;
        const result = await fetchScoreDetail(sessionId);
        if (isCurrent()) this.result = result;
      } catch (error) {
        if (!isCurrent()) return;
        console.error('[exam/result] fetchResult 失败', error);
        this.resultLoadFailed = true;
        platform.ui.toast({ title: handsInFirst ? '交卷未完成，请重试' : '成绩加载失败，请重试', durationMs: 2200 });
      }
    },
    openShare() {
      if (!this.isLoaded) return platform.ui.toast({ title: '成绩生成后即可分享' });
      this.$haptic.light();
      this.shareOpen = true;
    },
    /** Override. */
    goBack() {
      this.$haptic.light();
      void returnToExamList();
    },
  },
});
