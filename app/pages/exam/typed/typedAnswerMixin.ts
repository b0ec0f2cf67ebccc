import { defineComponent } from 'vue';
import { platform } from '../../../../platform/current';
import { toastUnsent, type UnsentTexts } from '../../../mixins/exam/examAnswersMixin';
import { examSessionMixin } from '../../../mixins/exam/examSessionMixin';
import { whileLocked } from '../../../utils/async/whileLocked';
import { buildQuizHomeUrl } from '../../../utils/exam/examFamilies';
import type { ExamQuestion } from '../../../utils/exam/questions/examQuestion';
import { enqueuePendingAnswer, listPendingAnswerPayloads } from '../../../utils/exam/session/answerQueue';
import { mayGoOn, nothingPending, type QueueDrainResult } from '../../../utils/exam/session/sessionQueue';
import { pageOpenFailed } from '../../../utils/navigation/pageOpenFailed';
import { sha256Text } from '../../../utils/text/sha256';

interface TypingRules {
  /** A text is sent this long after its last key. */
  delayMs: number;
  /** For a long text: what the page says when it cannot be sent. The learner then stays at its question. */
  draftTexts?: UnsentTexts;
  /** What it says when other answers cannot be sent. */
  queueTexts: UnsentTexts;
}

export const typedOpeningTexts = {
  noSession: '练习会话建立失败，请稍后重试',
  noQuestions: '题目加载失败，请稍后重试',
  emptySection: '题目加载失败，请稍后重试',
};

/**
 * An answering page with a text field: blanks, essays, translations. Every key goes into the stored queue at once, under the question it
 * was typed in, so that no move, reload or dead network can lose it. Only the sending waits for a pause.
 */
export const typedAnswerMixin = ({ delayMs, draftTexts, queueTexts }: TypingRules) =>
  defineComponent({
    mixins: [examSessionMixin],
    data: () => ({
      /** The field's text as it was typed; its question holds it trimmed. */
      draft: '',
      cancelDraftTimer: () => {},
      draftMoving: false,
      submitSummaryLoading: false,
    }),
    computed: {
      examBusy(): boolean {
        return this.draftMoving || this.submitSummaryLoading;
      },
      /** An emoji counts as one, as it does for the field's limit. */
      draftLength(): number {
        return [...this.draft].length;
      },
    },
    watch: {
      question(question: ExamQuestion | null) {
        this.draft = question?.user_answer ?? '';
      },
      /** It may have been written on another phone. */
      'question.user_answer'(text: string | undefined) {
        if (text !== this.draft.trim()) this.draft = text ?? '';
      },
    },
    onHide() {
      this.saveDraftQuietly();
    },
    methods: {
      onDraftInput(text: string) {
        const { question } = this;
        if (!question) return;
        this.draft = text;
        if (text.trim() !== question.user_answer) {
          const continues = sha256Text(question.user_answer);
          question.user_answer = text.trim();
          const cost_ms = draftTexts ? 0 : Date.now() - this.questionShownAt;
          enqueuePendingAnswer({ ...question, session_id: this.sessionId, cost_ms, continues });
        }
        this.cancelDraftTimer();
        this.cancelDraftTimer = this.later(() => void this.saveDraft(false, question), delayMs);
      },
      onDraftBlur() {
        this.liveExamInputFocused = this.answerComposing = false;
        this.saveDraftQuietly();
      },
      saveDraftQuietly() {
        if (!this.liveExamUpdating) void this.saveDraft(false);
      },
      /** Sends the text of the question on screen, or of another one, unless the server has it. */
      async saveDraft(showToast = true, of?: ExamQuestion): Promise<QueueDrainResult> {
        this.cancelDraftTimer();
        const question = of ?? this.question;
        const queued = listPendingAnswerPayloads(this.sessionId);
        if (!question || !queued.some(({ question_item_id }) => question_item_id === question.question_item_id))
          return nothingPending;
        const result = await this.queueAnswer(question, question.user_answer, draftTexts && 0);
        // A text that waits is sent later. What came too late is gone, and no later step would tell.
        const isOtherLate = result.terminal && !result.late?.has(question.question_item_id);
        const texts = isOtherLate ? queueTexts : (draftTexts ?? queueTexts);
        return showToast || result.terminal ? toastUnsent(result, texts) : result;
      },
      async syncPendingAnswers(showToast = true): Promise<QueueDrainResult> {
        const saved = await this.saveDraft(showToast);
        if (!saved.ok) return saved;
        const sent = await this.sendQueuedAnswers(false);
        return showToast ? toastUnsent(sent, queueTexts) : sent;
      },

      async jumpToQ(questionNo: number): Promise<void> {
        if (!this.questionsByNo[questionNo] || this.submitSummaryLoading) return;
        if (!draftTexts || questionNo === this.currentNo) {
          this.saveDraftQuietly();
          return this.showQuestion(questionNo);
        }
        await whileLocked(this, 'draftMoving', async () => {
          if (mayGoOn(await this.whileSaving(this.saveDraft))) this.showQuestion(questionNo);
        });
      },
      async prevQuestion(): Promise<void> {
        const previous = this.questionNumbers[this.currentIndex - 2];
        if (previous) return this.jumpToQ(previous);
        const isFirst = !this.isFullPaperMode || (await this.moveToSection('previous')) === 'terminal';
        if (isFirst && draftTexts) platform.ui.toast({ title: '已经是第一题了' });
      },
      mayLeaveSection(): boolean {
        return !this.examBusy;
      },
      /** Override: what must be on the server before the hand-in is offered. */
      async syncBeforeHandIn(): Promise<boolean> {
        return mayGoOn(await this.syncPendingAnswers());
      },
      async navToSubmit(): Promise<void> {
        const isCurrent = this.beginExamStep();
        const save = async (): Promise<void> => {
          if (!(await this.syncBeforeHandIn()) || !isCurrent()) return;
          await (this.isSubjectMode ? this.openSubjectSubmit() : this.openCountedSubmitDialog());
        };
        await whileLocked(this, 'submitSummaryLoading', () => this.whileSaving(save));
      },
      leaveExam(): Promise<void> {
        const { nav } = platform;
        const toHome = () => nav.relaunch(buildQuizHomeUrl(this.examFamily)).catch(pageOpenFailed);
        return this.isSpecialMode ? toHome() : nav.back().catch(toHome);
      },
      /** No grader is connected, and nothing stands in for one. */
      sayGradingIsMissing() {
        platform.ui.toast({ title: 'AI 评分功能正在开发中，敬请期待', durationMs: 3000 });
      },
    },
  });

export type TypedAnswerPage = InstanceType<ReturnType<typeof typedAnswerMixin>>;
