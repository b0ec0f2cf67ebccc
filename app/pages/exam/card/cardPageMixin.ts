/*
 * Runs an answering page that shows one question at a time, from opening or resuming a session to
 * leaving it. `onLoad` reads the address and schedules `initSession`, which opens the session,
 * resumes the position and has `fetchQuestions` fill the cards. Answers go into a queue, which is
 * emptied before questions are read and before the page is left. Components on the page reach it
 * through `useCardPage`. Much of the state used on `this`, such as `currentNo` and
 * `questionsByNo`, is shared with the mixins.
 */
import { defineComponent, inject, type InjectionKey } from 'vue';
import { platform } from '../../../../platform/current';
import { describeLoadError } from '../../../api/request/loadError';
import { practiceApi } from '../../../api/practiceApi';
import { examAnswersMixin, newerChanges, toastUnsent } from '../../../mixins/exam/examAnswersMixin';
import { examHostMixin } from '../../../mixins/exam/examHostMixin';
import { examOpeningMixin, isRefusedSession } from '../../../mixins/exam/examOpeningMixin';
import { questionSwipeMixin, type QuestionSwipeTarget } from '../../../mixins/exam/questionSwipeMixin';
import { whileLocked } from '../../../utils/async/whileLocked';
import { buildQuestionMaps, type QuestionMaps } from '../../../utils/exam/questions/questionMaps';
import { normalizeSessionId } from '../../../utils/exam/routing/queryParams';
import { drainPendingAnswers } from '../../../utils/exam/session/answerQueue';
import { sendAnswer } from '../../../utils/exam/session/sendAnswer';
import { mayGoOn, type QueueDrainResult } from '../../../utils/exam/session/sessionQueue';
import { leavePage } from '../../../utils/navigation/leavePage';
import { pageAddress } from '../../../utils/navigation/pageAddress';
import { pageOpenFailed } from '../../../utils/navigation/pageOpenFailed';
import { positiveId } from '../../../utils/records/positiveId';

/**
 * A symbol equals no other key, so nothing else that is provided can take the place of the page.
 */
const PAGE_KEY = Symbol('cardPage');
const QUESTIONS_TAB = '/pages/quiz/index';

const answerTexts = { ended: '考试已结束，答案未计入', unsent: '答案已暂存，网络恢复后会重试' };
const refusals = {
  session: { title: '无法继续该记录', content: '该练习已结束、已失效或与当前题型不匹配。请返回后重新开始。' },
  noPaper: { title: '请先选择试卷', content: '当前入口缺少试卷信息，无法安全恢复或新建练习。请从试卷列表进入。' },
};

/**
 * A light answering page, one card a question: no clock, no guide and no hand-in, so that its session stays open. The page describes itself
 * in `examPage` and draws a `CardScreen`.
 */
export const cardPageMixin = defineComponent({
  mixins: [examHostMixin, examAnswersMixin, examOpeningMixin, questionSwipeMixin],
  provide(): object {
    // Hands out the page itself, not a copy, so components read its current state and call its
    // methods.
    return { [PAGE_KEY]: this };
  },
  data: () => ({
    hasRequestedSession: false,
    /** Empty while the server withholds them. */
    solutions: { correctAnswers: {}, analyses: {} } as Pick<QuestionMaps, 'correctAnswers' | 'analyses'>,
    leaving: false,
  }),
  computed: {
    questionSwipeTarget(): QuestionSwipeTarget {
      const { questionNumbers: numbers, currentNo: current, prevQuestion: previous, nextQuestion: next } = this;
      // Swiping is blocked while the page is being left, so the card does not change during the
      // last sending.
      return { numbers, current, previous, next, blocked: this.leaving };
    },
  },
  onLoad(query) {
    this.examMode = query['mode'] === 'special' ? 'special' : 'full';
    this.sectionCode = '';
    // Noted from the raw query, before the id is normalised. An address with `session_id=012` did
    // ask for a session, and must be refused rather than start a new one.
    this.hasRequestedSession = query['session_id'] !== undefined;
    this.sessionId = normalizeSessionId(query['session_id']);
    // The page's own `onLoad` has a part of the query to read first.
    this.later(this.initSession, 0);
  },
  onBackPress(): boolean {
    // The way back has to wait for unsent answers, so `goBack` does the leaving, and `true` tells
    // the platform not to go back by itself.
    void this.goBack();
    return true;
  },
  methods: {
    async initSession(): Promise<void> {
      const { hasRequestedSession, sessionId, paperId, examTypeId, source } = this;
      if (hasRequestedSession && !sessionId) return this.refuse('session');
      // A new session needs something to start from: a paper, an exam type or a source. One of
      // them is enough.
      if (!(sessionId || positiveId(paperId) || positiveId(examTypeId) || source)) return this.refuse('noPaper');
      await whileLocked(this, 'sessionInitializing', async () => {
        this.rendererError = '';
        try {
          await this.openExamSession();
          // Has to come before the questions are read, because `fetchQuestions` ends by jumping to
          // `currentNo`.
          this.resumeQueuedPosition();
          await this.fetchQuestions();
        } catch (error) {
          // The dialog is for a session that the address asked for and the server refused. Every
          // other failure, even a refusal of a new session, ends as an error text on the page.
          if (hasRequestedSession && isRefusedSession(error)) return this.refuse('session');
          console.error(`[exam/card-${this.examPage.section}] initSession 失败`, error);
          this.rendererError = describeLoadError(error);
        }
      });
    },
    refuse(reason: keyof typeof refusals) {
      // There is no cancel button: without a session the page has nothing to show, and confirming
      // leaves it.
      void this.confirmDlgOpen({ ...refusals[reason], showCancel: false, onConfirm: () => leavePage(QUESTIONS_TAB) });
    },
    async fetchQuestions(): Promise<void> {
      // A card leads through the whole session.
      this.sectionCode = '';
      // Sent first, so that the questions come back with these answers in them, and without a
      // toast, as the learner has not asked for anything.
      await this.syncPendingAnswers(false);
      // Taken before the request and laid over its result, so that an answer given meanwhile is
      // not replaced by the older one from the server.
      const layNewerOver = newerChanges(this.sessionId);
      const { data } = await practiceApi.sessionQuestions({ session_id: this.sessionId });
      const sourceFigureExecution = this.examPage.showsSourceFigures;
      const { itemMap, questionNumbers, correctAnswers, analyses } = buildQuestionMaps(data, { sourceFigureExecution });
      layNewerOver(itemMap);
      this.solutions = { correctAnswers, analyses };
      this.questionsByNo = itemMap;
      this.questionNumbers = questionNumbers;
      this.rendererReady = true;
      // The position is kept if the session has that question. At 9 in a session of 5, 6 and 7 the
      // page goes to 5; without any questions it falls back to 1.
      this.jumpToQ(itemMap[this.currentNo] ? this.currentNo : (questionNumbers[0] ?? 1));
    },
    async syncPendingAnswers(showToast = true): Promise<QueueDrainResult> {
      const result = await drainPendingAnswers(this.sessionId, sendAnswer);
      return showToast ? toastUnsent(result, answerTexts) : result;
    },
    async selectOption(key: string): Promise<void> {
      // An option tapped before the question is there, or while the gate is closed, is dropped
      // without a word and never queued.
      if (!this.question || !this.examGateReady) return;
      this.$haptic.light();
      const result = await this.queueAnswer(this.question, key);
      // An answer that the queue has refused waits nowhere.
      toastUnsent(result, result.pending > 0 ? answerTexts : { ...answerTexts, unsent: '答案暂未保存，稍后可重试' });
    },
    jumpToQ(questionNo: number) {
      this.currentNo = questionNo;
      // Each jump starts the time of the question anew, also when it leads to the question already
      // shown. The position is stored without waiting for it.
      this.questionShownAt = Date.now();
      void this.persistPosition();
    },
    prevQuestion() {
      // `currentIndex` counts from 1 while the array counts from 0. On the second of 41, 42, 43
      // this reads index 0, which is 41; on the first it reads index -1, finds nothing and stays.
      const previous = this.questionNumbers[this.currentIndex - 2];
      if (previous) this.jumpToQ(previous);
    },
    nextQuestion() {
      // For the same reason the plain `currentIndex` is already the next question. After the last
      // one there is none, and the step finishes the practice instead.
      const next = this.questionNumbers[this.currentIndex];
      if (next) this.jumpToQ(next);
      else void this.goStats();
    },
    /** Only once the server has the answers and the position, or takes them no more. */
    async leaveBy(step: () => unknown): Promise<void> {
      // Begun before the waiting and asked again after it, so that a step overtaken by a newer one
      // does not change the page any more.
      const isCurrent = this.beginExamStep();
      await whileLocked(this, 'leaving', async () => {
        // The order counts: the position is sent only if the answers let the learner go on, and if
        // either does not, the page stays open.
        if (mayGoOn(await this.syncPendingAnswers()) && mayGoOn(await this.syncPendingPosition()) && isCurrent())
          await step();
      });
    },
    goBack(): Promise<void> {
      return this.leaveBy(() => leavePage(QUESTIONS_TAB));
    },
    /** Override: `false`, with a word to the learner, keeps them here. */
    mayFinish(): boolean {
      return true;
    },
    async goStats(): Promise<void> {
      const url = pageAddress('/pages/exam/error-stats', { session_id: this.sessionId });
      // `mayFinish` is asked before anything is sent, so a page that keeps the learner here does
      // not start the leaving.
      if (this.mayFinish()) await this.leaveBy(() => platform.nav.push(url).catch(pageOpenFailed));
    },
  },
});

/** For the `setup` of a component that stands on a card page: that page. */
export const useCardPage = () => ({ page: inject(PAGE_KEY as InjectionKey<InstanceType<typeof cardPageMixin>>)! });
