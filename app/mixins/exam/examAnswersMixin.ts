import { defineComponent } from 'vue';
import { platform } from '../../../platform/current';
import { practiceApi } from '../../api/practiceApi';
import { change, sinceChanged } from '../../utils/async/lastChange';
import { Latest } from '../../utils/async/latest';
import { notCounted } from '../../utils/exam/examErrors';
import { toggleQuestionFavorite } from '../../utils/exam/favoriteQuestion';
import { type ExamQuestion, normalizeSessionQuestions } from '../../utils/exam/questions/examQuestion';
import {
  drainPendingAnswers,
  firstDispute,
  newerAnswers,
  settleDispute,
  submitQueuedAnswer,
} from '../../utils/exam/session/answerQueue';
import { disputeQuestion } from '../../utils/exam/session/disputeQuestion';
import { type PositionSender, queuePositionSync } from '../../utils/exam/session/positionQueue';
import { ANSWERED_ELSEWHERE, sendAnswer } from '../../utils/exam/session/sendAnswer';
import { nothingPending, type QueueDrainResult } from '../../utils/exam/session/sessionQueue';
import { assumed } from './assumed';
import type { ExamHost } from './examHostMixin';

export const sendPosition: PositionSender = (position) => practiceApi.jumpQuestion(position, { silent: true });

export interface UnsentTexts {
  ended: string | ((error: unknown) => string);
  unsent: string;
}

/** Tells of a drain that failed, by whether the session has `ended`, and passes its result on. */
export function toastUnsent(
  result: QueueDrainResult,
  { ended, unsent }: UnsentTexts,
  durationMs = 2200,
): QueueDrainResult {
  const endedText = typeof ended === 'string' ? ended : ended(result.error);
  const isAsked = result.disputed && !result.terminal;
  if (!result.ok && !result.invalid && !isAsked)
    platform.ui.toast({ title: result.terminal ? endedText : unsent, durationMs });
  return result;
}

const markOf = (sessionId: string, { question_item_id }: ExamQuestion): string =>
  `mark of ${question_item_id} in ${sessionId}`;

const favoriteOf = ({ question_item_id }: ExamQuestion): string => `exam question ${question_item_id} favorited`;

/** As `newerAnswers`, and lays over the questions also the newer marks and stars. */
export function newerChanges(sessionId: string): (questionsByNo: Readonly<Record<number, ExamQuestion>>) => void {
  const layAnswersOver = newerAnswers(sessionId);
  return (questionsByNo) => {
    layAnswersOver(questionsByNo);
    for (const question of Object.values(questionsByNo))
      sinceChanged(favoriteOf(question), sinceChanged(markOf(sessionId, question), question));
  };
}

/** What the learner does to a question, and how it reaches the server: answer, position, mark and favourite. */
export const examAnswersMixin = defineComponent({
  mixins: [assumed<ExamHost>()],
  data: () => ({
    questionShownAt: 0,
    standingLoads: new Latest(),
    /** A page sets this while a word is composed in its text field: what that field shows cannot change now. */
    answerComposing: false,
  }),
  onLoad() {
    platform.events.on(ANSWERED_ELSEWHERE, this.takeOverStanding);
  },
  onShow() {
    // The learner may come back from another phone.
    if (this.rendererReady) void this.takeOverStanding();
  },
  onUnload() {
    platform.events.off(ANSWERED_ELSEWHERE, this.takeOverStanding);
  },
  methods: {
    /**
     * Takes in what was answered, marked and kept on another phone, but for what is changed here meanwhile. A question that a correction has
     * moved or changed stays as it is.
     */
    async takeOverStanding(): Promise<boolean> {
      const isCurrent = this.standingLoads.begin();
      const { sessionId, sectionCode: section_code } = this;
      await this.sendQueuedAnswers(false);
      const layNewerOver = newerChanges(sessionId);
      const answer = await practiceApi
        .sessionQuestions({ session_id: sessionId, section_code }, { silent: true })
        .catch(() => null);
      if (!answer || !isCurrent() || this.answerComposing) return false;
      for (const loaded of normalizeSessionQuestions(answer.data).list) {
        const question = this.questionsByNo[loaded.question_no];
        const isSame =
          question?.question_item_id === loaded.question_item_id && question.option_list_id === loaded.option_list_id;
        if (!isSame) continue;
        const { user_answer, is_favorited, favorite_id } = loaded;
        const is_marked = loaded.is_marked || question.is_marked;
        Object.assign(question, { user_answer, is_marked, is_favorited, favorite_id });
      }
      layNewerOver(this.questionsByNo);
      return true;
    },
    /** Another phone has written something, too, which a text of this one would replace: the learner says which stays. */
    askWhichText() {
      const { sessionId } = this;
      const dispute = firstDispute(sessionId);
      // Whoever waits for another answer, or is composing a word, is asked after the next step.
      if (!dispute || this.confirmDlg.visible || this.answerComposing) return;
      const choose = (keepsOwn: boolean) => () => {
        settleDispute(sessionId, dispute, keepsOwn);
        const question = this.questionsByNo[dispute.question_no];
        if (!keepsOwn && question?.question_item_id === dispute.question_item_id) question.user_answer = dispute.other;
        void this.takeOverStanding();
      };
      void this.confirmDlgOpen({ ...disputeQuestion(dispute), onConfirm: choose(true), onCancel: choose(false) });
    },

    /** Shows the answer at once and queues it, without a word on failure. For typed texts; `question` may have left the screen. */
    queueAnswer(question: ExamQuestion, answer: string, costMs?: number): Promise<QueueDrainResult> {
      question.user_answer = answer;
      const { question_item_id, question_no, section_id, section_code, option_list_id } = question;
      const place = {
        session_id: this.sessionId,
        question_item_id,
        question_no,
        section_id,
        section_code,
        option_list_id,
      };
      const cost = costMs ?? Date.now() - this.questionShownAt;
      return submitQueuedAnswer({ ...place, user_answer: answer, cost_ms: cost, mode: this.examMode }, sendAnswer);
    },
    /** A tap on an option of the question on screen. */
    async submitAnswer(key: string): Promise<void> {
      if (!this.question) return;
      this.$haptic.light();
      const result = await this.queueAnswer(this.question, key);
      toastUnsent(result, { ended: notCounted('答案'), unsent: '答案暂未保存，稍后可重试' }, 1800);
    },
    async sendQueuedAnswers(showToast = true, unsent = '答案暂未保存，请检查网络后重试'): Promise<QueueDrainResult> {
      const result = await drainPendingAnswers(this.sessionId, sendAnswer);
      if (result.disputed) this.askWhichText();
      return showToast || result.terminal ? toastUnsent(result, { ended: notCounted('答案'), unsent }) : result;
    },
    /** Runs before every step that leaves the page's questions. Override: queue a typed text first, then `sendQueuedAnswers`. */
    syncPendingAnswers(showToast = true): Promise<QueueDrainResult> {
      return this.sendQueuedAnswers(showToast);
    },

    /** Nothing before the questions are there: the number from the address would overwrite where the learner really was. */
    async persistPosition(questionNo?: number): Promise<QueueDrainResult> {
      const number = questionNo ?? this.currentNo;
      return this.questionsByNo[number] ? queuePositionSync(this.sessionId, number, sendPosition) : nothingPending;
    },
    async syncPendingPosition(questionNo?: number): Promise<QueueDrainResult> {
      const texts = { ended: '考试已结束，无需保存位置', unsent: '当前位置暂未保存，请检查网络后重试' };
      return toastUnsent(await this.persistPosition(questionNo), texts);
    },

    /** The mark stays as the learner set it, whatever the server says. With a `failure`, that is told, and the mark goes back. */
    flipMark(failure = '') {
      const { question, sessionId: session_id } = this;
      if (!question) return;
      void change({
        thing: markOf(session_id, question),
        row: question,
        to: { is_marked: question.is_marked ? 0 : 1 },
        async send({ is_marked }) {
          const mark = { session_id, question_item_id: question.question_item_id, is_marked };
          const sent = practiceApi.markToggle(mark, { silent: failure !== '' });
          await (failure ? sent : sent.catch(() => {}));
        },
      }).catch(() => platform.ui.toast({ title: failure }));
    },
    toggleMark() {
      this.$haptic.light();
      this.flipMark();
    },
    async toggleCollect(): Promise<void> {
      this.$haptic.light();
      const { question, sessionId, paperId, examPage } = this;
      if (!question?.question_item_id) return platform.ui.toast({ title: '题目信息不完整，暂时无法收藏' });

      const is_favorited = question.is_favorited ? 0 : 1;
      const context = {
        sessionId,
        paperId,
        examTitle: examPage.favoriteTitle ?? this.paperTitle,
        questionType: examPage.section,
      };
      try {
        const isLast = await change({
          thing: favoriteOf(question),
          row: question,
          to: { is_favorited, favorite_id: 0 },
          send: () => toggleQuestionFavorite(practiceApi, question, is_favorited === 1, context),
        });
        if (isLast) platform.ui.toast({ title: is_favorited ? '已加入收藏夹' : '已取消收藏', durationMs: 2000 });
      } catch {
        platform.ui.toast({ title: '收藏操作失败，请重试' });
      }
    },
  },
});

export type ExamAnswers = typeof examAnswersMixin;
