import { defineComponent } from 'vue';
import { platform } from '../../../platform/current';
import { practiceApi } from '../../api/practiceApi';
import { whileLocked } from '../../utils/async/whileLocked';
import { stepFailureText } from '../../utils/exam/examErrors';
import { type ExamQuestion, normalizeSessionQuestions } from '../../utils/exam/questions/examQuestion';
import { pageForSessionQuestion } from '../../utils/exam/routing/answeringPages';
import { redirectOrRelaunch, returnToExamList, returnToPaperDetail } from '../../utils/exam/routing/examReturns';
import { buildExamPageUrl } from '../../utils/exam/routing/examUrls';
import { buildAnswerSheetGroups, type SheetEntry, type SheetGroup } from '../../utils/exam/session/answerSheet';
import {
  advanceToNextSection,
  confirmSectionJump,
  hasLaterSection,
  retreatToPreviousSection,
  type SectionMoveResult,
} from '../../utils/exam/session/sectionMoves';
import { mayGoOn } from '../../utils/exam/session/sessionQueue';
import { assumed } from './assumed';
import type { ExamAnswers } from './examAnswersMixin';
import type { ExamHost } from './examHostMixin';
import type { ExamSubmit } from './examSubmitMixin';

const sectionMoves = {
  next: { move: advanceToNextSection, failure: '下一题型加载失败，请检查网络后重试' },
  previous: { move: retreatToPreviousSection, failure: '上一题型加载失败，请检查网络后重试' },
} as const;

/** From question to question, to other sections, and out of the exam. Whatever leaves the page sends its answers first, or stays. */
export const examMovesMixin = defineComponent({
  mixins: [assumed<ExamHost>(), assumed<ExamAnswers>(), assumed<ExamSubmit>()],
  data: () => ({
    /** The whole paper, for the answer card; loaded when that is first opened. */
    fullPaperSheetItems: [] as ExamQuestion[],
    fullPaperSheetLoading: false,
    /** Whether the paper goes on after this section; `null` until `refreshFullExamBoundary` knows. */
    hasNextFullQuestion: null as boolean | null,
    examLeaving: false,
  }),
  computed: {
    /** The page's own questions as they are now, among the others as they were loaded. */
    paperAnswerSheetGroups(): SheetGroup[] {
      const paper = this.fullPaperSheetItems.map((item) => this.questionsByNo[item.question_no] ?? item);
      return buildAnswerSheetGroups(paper.length > 0 ? paper : this.questions, this.currentNo);
    },
    /** Override for other words. */
    footerNextText(): string {
      return this.isLastQuestion && !this.isFullPaperMode ? '交卷' : '下一题';
    },
  },
  watch: {
    showCardModal(open: boolean) {
      if (open) void this.loadFullPaperAnswerSheet();
    },
  },
  methods: {
    showQuestion(questionNo: number) {
      this.currentNo = questionNo;
      this.questionShownAt = Date.now();
      this.showCardModal = false;
      void this.persistPosition();
    },
    /** Every move among the page's questions. Override to save a text or to hand over to another page, then `showQuestion`. */
    async jumpToQ(questionNo: number): Promise<void> {
      if (this.questionsByNo[questionNo]) this.showQuestion(questionNo);
    },
    async nextQuestion(): Promise<void> {
      const next = this.questionNumbers[this.currentIndex];
      if (next) await this.jumpToQ(next);
      else if (!this.isFullPaperMode || (await this.moveToSection('next')) === 'terminal') await this.navToSubmit();
    },
    async prevQuestion(): Promise<void> {
      const previous = this.questionNumbers[this.currentIndex - 2];
      if (previous) await this.jumpToQ(previous);
      else if (this.isFullPaperMode) await this.moveToSection('previous');
    },
    /** Override: `false`, with a word to the learner, keeps them in this section. */
    mayLeaveSection(): boolean {
      return true;
    },
    /** Replaces the page by that of the neighbouring section. "terminal": there is none. A failure was told to the learner. */
    async moveToSection(direction: keyof typeof sectionMoves): Promise<SectionMoveResult['outcome']> {
      if (!this.mayLeaveSection()) return 'failed';
      const { move, failure } = sectionMoves[direction];
      const isCurrent = this.beginExamMove(direction === 'next' ? this.nextQuestion : this.prevQuestion);
      let outcome: SectionMoveResult['outcome'] = 'failed';
      const leave = async (): Promise<void> => {
        const answers = await this.syncPendingAnswers();
        if (!isCurrent() || !mayGoOn(answers)) return;
        const session = { ...this.examQuery, sectionCode: this.sectionCode || this.examPage.section };
        const result = await move(practiceApi, session, this.currentNo);
        if (!isCurrent()) return;
        try {
          if (result.outcome === 'failed') throw result.error;
          if (result.outcome === 'moved') await redirectOrRelaunch(result.url);
          outcome = result.outcome;
        } catch (error) {
          platform.ui.toast({ title: stepFailureText(error, failure) });
        }
      };
      await whileLocked(this, 'fullPaperSheetNavigating', () => this.whileSaving(leave));
      return outcome;
    },
    async refreshFullExamBoundary(): Promise<void> {
      this.hasNextFullQuestion = this.isFullPaperMode && (await hasLaterSection(practiceApi, this.examQuery));
    },

    /** When it fails, the card shows the page's own questions. */
    async loadFullPaperAnswerSheet(): Promise<void> {
      if (!this.isFullPaperMode || !this.sessionId || this.fullPaperSheetItems.length > 0) return;
      await whileLocked(this, 'fullPaperSheetLoading', async () => {
        const answer = await practiceApi
          .sessionQuestions({ session_id: this.sessionId }, { silent: true })
          .catch(() => null);
        this.fullPaperSheetItems = normalizeSessionQuestions(answer?.data).list;
      });
    },
    /** Override: `false` keeps the learner from leaving for another page by the answer card. */
    async beforePaperSheetNavigate(_entry: SheetEntry): Promise<boolean> {
      return this.mayLeaveSection();
    },
    async selectPaperSheetQuestion(entry: SheetEntry): Promise<void> {
      const { num, question } = entry;
      const path = pageForSessionQuestion(question, this.source);
      const isHere = path === `/${platform.nav.pages().at(-1)?.route}` || num in this.questionsByNo;
      if (!path || !this.isFullPaperMode || isHere) return this.jumpToQ(num);

      const isCurrent = this.beginExamMove(() => this.selectPaperSheetQuestion(entry));
      const leave = async (): Promise<void> => {
        try {
          if (!(await this.beforePaperSheetNavigate(entry))) return;
          const answers = await this.syncPendingAnswers();
          if (!isCurrent() || !mayGoOn(answers)) return;
          await confirmSectionJump(practiceApi, this.examQuery, num);
          if (!isCurrent()) return;
          this.showCardModal = false;
          await redirectOrRelaunch(
            buildExamPageUrl(path, { ...this.examQuery, sectionCode: question.section_code, question: num }),
          );
        } catch (error) {
          const title = stepFailureText(error, '暂时无法切换到该题，请检查网络后重试');
          if (isCurrent()) platform.ui.toast({ title, durationMs: 2200 });
        }
      };
      await whileLocked(this, 'fullPaperSheetNavigating', () => this.whileSaving(leave));
    },

    /** The arrow, the guide's "返回" and the phone's own way back. */
    async goBack(): Promise<void> {
      const isCurrent = this.beginExamStep();
      const leave = async (): Promise<void> => {
        if (!mayGoOn(await this.syncPendingAnswers()) || !mayGoOn(await this.syncPendingPosition()) || !isCurrent())
          return;
        if (this.isSpecialMode) await this.endDrill();
        if (!isCurrent()) return;
        await (this.isSubjectMode ? this.returnToSubjectPaper() : this.leaveExam());
      };
      await whileLocked(this, 'examLeaving', () => this.whileSaving(leave));
    },
    /** No page leads back into a drill: its answers count, and its errors are in the book, as soon as it is left. */
    async endDrill(): Promise<void> {
      if (!this.questions.some(({ user_answer }) => user_answer)) return;
      // Else the server ends it when the next one begins.
      await practiceApi.submit({ session_id: this.sessionId }, { silent: true }).catch(() => {});
    },
    /** Where a whole paper or a drill is left to. Override for another place than the page below. */
    leaveExam(): Promise<void> {
      return platform.nav.back().catch(() => returnToExamList());
    },
    returnToSubjectPaper(): Promise<void> {
      return returnToPaperDetail({ source: this.source, paperId: this.paperId });
    },
  },
});
