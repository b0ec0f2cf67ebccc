import { failureFields } from '../api/request/failure';
import { defineComponent } from 'vue';
import { platform } from '../../platform/current';
import LearningContentUpdating from '../components/learning/LearningContentUpdating.vue';
import { currentLookupIdentity } from '../utils/dictionary/lookup/aiPreviewCache';
import { isRecord } from '../utils/records/fields';
import { leftToPage } from './leftToPage';

/** What the mixin asks of its page. */
export interface LiveLearningHost {
  /** What is shown now; empty when there is nothing to watch. */
  getLiveLearningScope(): string;
  /** The server's revision of just that. */
  readLiveLearningRevision(): Promise<string>;
  /** Loads the content anew and shows it; `false` when it did not. `isCurrent` tells between its steps whether to go on. */
  refreshLiveLearningContent(revision: string, isCurrent: () => boolean): Promise<boolean | void>;
  /** `false` puts a check off: the page is loading, recording, being swiped … */
  canRefreshLiveLearningContent(): boolean;
}

const CHECK_INTERVAL_MS = 5000;

/** The server no longer has what is shown. */
const contentGone = /workbook_source_context_unavailable|entry_not_found|workbook_not_found/;

function reasonOf(failure: unknown): string {
  const { data, msg, message } = failureFields(failure);
  return String((isRecord(data) && data['error']) || msg || message || '');
}

/** Takes in what was corrected on the server while a learner has it open. */
export const liveLearningRefreshMixin = defineComponent({
  components: { LearningContentUpdating },
  data: () => ({
    liveLearningVisible: false,
    liveLearningChecking: false,
    /** The page sets it while it swaps content; the end of the check clears it. */
    liveLearningApplying: false,
    /** The page sets it while somebody types. */
    liveLearningInputFocused: false,
    /** What the page has taken in, and for which scope. */
    liveLearningRevision: '',
    liveLearningScope: '',
    liveLearningNotice: '',
    liveLearningTimer: undefined as ReturnType<typeof setInterval> | undefined,
  }),
  computed: {
    /** Every page gives itself. */
    liveLearningHost: (): LiveLearningHost => leftToPage('liveLearningHost'),
  },
  onShow() {
    this.stopLiveLearningCheck();
    this.liveLearningVisible = true;
    this.liveLearningTimer = setInterval(() => void this.checkLiveLearningContent(), CHECK_INTERVAL_MS);
    void this.checkLiveLearningContent();
  },
  onHide() {
    this.liveLearningVisible = false;
    this.stopLiveLearningCheck();
  },
  onUnload() {
    this.liveLearningVisible = false;
    this.stopLiveLearningCheck();
  },
  methods: {
    stopLiveLearningCheck() {
      clearInterval(this.liveLearningTimer);
    },
    async checkLiveLearningContent(): Promise<void> {
      const host = this.liveLearningHost;
      const isBusy = () => this.liveLearningInputFocused || !host.canRefreshLiveLearningContent();
      if (!this.liveLearningVisible || this.liveLearningChecking || this.liveLearningApplying) return;
      const scope = host.getLiveLearningScope();
      if (!scope || isBusy()) return;

      this.liveLearningChecking = true;
      const identity = currentLookupIdentity();
      const isCurrent = () =>
        this.liveLearningVisible && currentLookupIdentity() === identity && host.getLiveLearningScope() === scope;
      try {
        const revision = await host.readLiveLearningRevision();
        if (!revision || !isCurrent() || isBusy()) return;
        if (scope !== this.liveLearningScope) {
          this.liveLearningScope = scope;
          this.liveLearningRevision = '';
        }
        if (revision === this.liveLearningRevision) return;
        const applied = await host.refreshLiveLearningContent(revision, isCurrent);
        if (applied !== false && isCurrent()) this.liveLearningRevision = revision;
      } catch (failure) {
        if (isCurrent()) this.tellLiveLearningFailure(reasonOf(failure));
      } finally {
        this.liveLearningChecking = false;
        this.liveLearningApplying = false;
      }
    },
    /** Anything else than vanished content is tried again at the next check, without a word. */
    tellLiveLearningFailure(reason: string) {
      if (!contentGone.test(reason) || reason === this.liveLearningNotice) return;
      this.liveLearningNotice = reason;
      platform.ui.toast({ title: '内容已调整，已学记录保留，请返回重新进入' });
    },
  },
});
