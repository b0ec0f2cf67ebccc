import { defineComponent } from 'vue';
import { platform } from '../../../platform/current';
import { practiceApi } from '../../api/practiceApi';
import { countAnswers, type SubmissionSummary, summarizeSubmission } from '../../utils/exam/session/answerSheet';
import { mayGoOn } from '../../utils/exam/session/sessionQueue';
import { buildSubmitDialogUrl, type HandIn } from '../../utils/exam/session/submitDialogUrl';
import { assumed } from './assumed';
import type { ExamAnswers } from './examAnswersMixin';
import type { ExamHost } from './examHostMixin';
import type { ExamTimer } from './examTimerMixin';

/** The way to the hand-in dialog. No answering page ends a session itself. */
export const examSubmitMixin = defineComponent({
  mixins: [assumed<ExamHost>(), assumed<ExamAnswers>(), assumed<ExamTimer>()],
  data: () => ({
    /** From the first request of a hand-in until its dialog covers the page. */
    examSubmitOpening: false,
  }),
  onHide() {
    this.examSubmitOpening = false;
  },
  methods: {
    /** Override: `false`, with a word to the learner, where the page cannot be handed in as it is. */
    mayHandIn(): boolean {
      return true;
    },
    /** "交卷", the end of the paper and time-up. Override for a page that saves or counts otherwise. */
    async navToSubmit(): Promise<void> {
      if (!this.mayHandIn()) return;
      const isCurrent = this.beginExamStep();
      await this.whileSaving(async () => {
        if (!mayGoOn(await this.syncPendingAnswers()) || !isCurrent()) return;
        if (this.isSubjectMode) return this.openSubjectSubmit();
        await this.openSubmitDialog(this.isFullPaperMode ? countAnswers(Object.values(this.answersByNo)) : undefined);
      });
    },
    onExamSessionTimeUp(): void {
      void this.navToSubmit();
    },
    openSubjectSubmit(): Promise<void> {
      return this.openCountedSubmitDialog('暂时无法核对本科目作答情况，请检查网络后重试');
    },
    /** Asks the server first how many questions of the whole session are answered. */
    async openCountedSubmitDialog(failureText = '暂时无法核对作答题数，请检查网络后重试'): Promise<void> {
      if (!this.sessionId || this.examSubmitOpening) return;
      const isCurrent = this.beginExamStep();
      this.examSubmitOpening = true;
      const summary = await practiceApi
        .sessionQuestions({ session_id: this.sessionId }, { silent: true })
        .then(summarizeSubmission)
        .catch(() => null);
      if (!isCurrent()) return;
      this.examSubmitOpening = false;
      if (summary) await this.openSubmitDialog(summary);
      else platform.ui.toast({ title: failureText });
    },
    /** The answers must have been sent. */
    async openSubmitDialog(summary?: SubmissionSummary): Promise<void> {
      if (this.examSubmitOpening) return;
      const isCurrent = this.beginExamStep();
      this.examSubmitOpening = true;
      this.showCardModal = false;
      this.clearExamSessionTimer();
      try {
        await platform.nav.push(
          buildSubmitDialogUrl({ ...this.describeHandIn(), summary, timeUp: this.examTimerExpired }),
        );
        this.examHandInDue = false;
      } catch {
        if (!isCurrent()) return;
        this.examSubmitOpening = false;
        this.resumeExamSessionTimer();
        platform.ui.toast({ title: '暂时无法打开交卷确认，请重试' });
      }
    },
    /** What decides the result page. */
    describeHandIn(): HandIn {
      const { examMode: mode, sessionId, paperId, sectionCode, sectionName, examFamily: source } = this;
      if (mode === 'subject') return { mode, sessionId, source, paperId, sectionCode, sectionName };
      return { mode, sessionId, source: this.examPage.resultFamily ?? source, title: this.examPage.drillTitle };
    },
  },
});

export type ExamSubmit = typeof examSubmitMixin;
