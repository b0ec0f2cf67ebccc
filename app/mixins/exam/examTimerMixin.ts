import { defineComponent } from 'vue';
import type { ExamSessionRecord } from '../../../contract/exam/session';
import { platform } from '../../../platform/current';
import { examDeadlineKey, examStartKey, resolveExamDeadline } from '../../utils/exam/session/examDeadline';
import { dropStaleSessionRecords } from '../../utils/exam/session/sessionRecords';
import { recordOf } from '../../utils/records/fields';
import { safeGetStorage, safeRemoveStorage, safeSetStorage } from '../../utils/storage/safeStorage';
import { hoursTime } from '../../utils/time/durationText';
import { assumed } from './assumed';
import type { ExamHost } from './examHostMixin';

/** As long as the toast says that the time is up. */
const TIME_UP_DELAY_MS = 1500;

/** The clock of a whole paper; the other modes have none. It runs while the page is in sight. */
export const examTimerMixin = defineComponent({
  mixins: [assumed<ExamHost>()],
  data: () => ({
    /** One of the two is set once the clock is seeded. */
    examTimerDeadline: 0,
    examTimerStartedAt: 0,
    /** Left of a countdown, else gone by. */
    examTimerSeconds: 0,
    /** Of the whole paper, in seconds; 0 where it has no limit. */
    examTimerDuration: 0,
    examTimerInterval: undefined as ReturnType<typeof setInterval> | undefined,
    examTimerExpired: false,
    /** The time is up, and the hand-in has not been offered yet. */
    examHandInDue: false,
  }),
  computed: {
    examTimerDisplay(): string {
      return hoursTime(this.examTimerSeconds);
    },
    examTimerShareLeft(): number {
      return this.examTimerSeconds / Math.max(this.examTimerDuration, this.examTimerSeconds, 1);
    },
  },
  onShow() {
    this.resumeExamSessionTimer();
    if (this.examHandInDue) this.offerHandInSoon();
  },
  onHide() {
    this.pauseExamSessionTimer();
  },
  onUnload() {
    this.pauseExamSessionTimer();
  },
  methods: {
    /** `observedAtMs` is the moment before the session's record was asked for. */
    seedExamSessionTimer(record: unknown, observedAtMs = Date.now()) {
      if (!this.isFullPaperMode || !this.sessionId) return;
      dropStaleSessionRecords();
      const { storage } = platform;
      const deadlineKey = examDeadlineKey(this.sessionId);
      const startKey = examStartKey(this.sessionId);
      const { deadlineMs, startedAtMs } = resolveExamDeadline(record, {
        observedAtMs,
        cachedDeadlineMs: safeGetStorage(storage, deadlineKey),
        cachedStartedAtMs: safeGetStorage(storage, startKey),
      });
      safeSetStorage(storage, deadlineMs ? deadlineKey : startKey, deadlineMs || startedAtMs);
      safeRemoveStorage(storage, deadlineMs ? startKey : deadlineKey);
      this.examTimerDeadline = deadlineMs;
      this.examTimerStartedAt = startedAtMs;
      this.examTimerDuration = Number(recordOf<ExamSessionRecord>(record).duration_sec) || 0;
      this.examTimerExpired = false;
      this.resumeExamSessionTimer();
    },
    tickExamSessionTimer() {
      const { roundsClock } = this.examPage;
      const left = (this.examTimerDeadline - Date.now()) / 1000;
      const gone = (Date.now() - this.examTimerStartedAt) / 1000;
      if (this.examTimerDeadline) this.examTimerSeconds = Math.max(0, roundsClock ? Math.round(left) : Math.ceil(left));
      else this.examTimerSeconds = Math.max(0, roundsClock ? Math.round(gone) : Math.floor(gone));
      if (this.examTimerDeadline && this.examTimerSeconds === 0) this.expireExamSessionTimer();
    },
    resumeExamSessionTimer() {
      this.pauseExamSessionTimer();
      const seeded = this.examTimerDeadline > 0 || this.examTimerStartedAt > 0;
      if (!seeded || this.examTimerExpired || !this.examPageVisible) return;
      this.examTimerInterval = setInterval(this.tickExamSessionTimer, 1000);
      this.tickExamSessionTimer();
    },
    pauseExamSessionTimer() {
      clearInterval(this.examTimerInterval);
    },
    /** Before a hand-in. The deadline stays in memory, for a learner who comes back from the dialog. */
    clearExamSessionTimer() {
      this.pauseExamSessionTimer();
      safeRemoveStorage(platform.storage, examDeadlineKey(this.sessionId));
      safeRemoveStorage(platform.storage, examStartKey(this.sessionId));
    },
    expireExamSessionTimer() {
      this.examTimerExpired = true;
      this.examHandInDue = true;
      this.clearExamSessionTimer();
      platform.ui.toast({ title: '考试时间到，自动交卷' });
      this.offerHandInSoon();
    },
    /** A page that is covered or hidden by then offers it when it is shown again. */
    offerHandInSoon() {
      this.laterOnTop(() => this.examPageVisible && this.onExamSessionTimeUp(), TIME_UP_DELAY_MS);
    },
    /** The hand-in takes this place. */
    onExamSessionTimeUp(): void {},
  },
});

export type ExamTimer = typeof examTimerMixin;
