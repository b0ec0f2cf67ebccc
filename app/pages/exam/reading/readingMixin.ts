/*
 * Carries what the three reading pages have in common: loading the section, deciding whether the
 * current question belongs to this page, and moving to another page when it does not. Once the
 * questions are loaded, onQuestionsLoaded either lets the page show the question or calls
 * redirectToRenderer. That method sends pending answers and the position before it changes the
 * page, because the next page starts from what the server knows. jumpToQ takes the same path for a
 * question of another form. A page that uses this must supply readingForm, on which all these
 * decisions rest.
 */
import { defineComponent } from 'vue';
import type { SessionQuestions } from '../../../../contract/exam/session';
import { platform } from '../../../../platform/current';
import { leftToPage } from '../../../mixins/leftToPage';
import type { ExamPageOptions } from '../../../mixins/exam/examHostMixin';
import { examSessionMixin } from '../../../mixins/exam/examSessionMixin';
import { printedMaterialMixin } from '../../../mixins/exam/printedMaterialMixin';
import { readingFontScaleMixin } from '../../../mixins/exam/readingFontScaleMixin';
import { whileLocked } from '../../../utils/async/whileLocked';
import { buildQuizHomeUrl } from '../../../utils/exam/examFamilies';
import { questionsSharingMaterial, sectionScoreTotal } from '../../../utils/exam/questions/sectionFacts';
import { readingPageForQuestion, readingRendererPages } from '../../../utils/exam/routing/answeringPages';
import { redirectOrRelaunch, returnToPage } from '../../../utils/exam/routing/examReturns';
import { appendSessionReturnParams, buildExamPageUrl, paperDetailUrl } from '../../../utils/exam/routing/examUrls';
import { mayGoOn } from '../../../utils/exam/session/sessionQueue';
import { pageOpenFailed } from '../../../utils/navigation/pageOpenFailed';
import type { FieldsOf } from '../../../utils/records/fields';

export type ReadingForm = keyof typeof readingRendererPages;

const UNSUPPORTED = '当前题型暂不支持';

const openingTexts = {
  noSession: '网络异常，未能恢复做题记录，请重试',
  noQuestions: '题目加载失败，请稍后重试',
  emptySection: '暂无可用题目',
};

/** The three reading pages. Each loads the whole section, shows the questions of its own form, and gives way to the page of any other. */
export const readingMixin = defineComponent({
  mixins: [examSessionMixin, readingFontScaleMixin, printedMaterialMixin],
  data: () => ({ sectionScoreTotal: null as number | null }),
  computed: {
    /** Every page overrides this. */
    readingForm: (): ReadingForm => leftToPage('readingForm'),
    examPage(): ExamPageOptions {
      const title = this.readingForm === 'fill' ? '阅读完形专项练习' : '阅读理解专项练习';
      return {
        section: 'reading',
        subjectId: `reading_${this.readingForm}`,
        drillTitle: title,
        favoriteTitle: title,
        returnPage: `reading-${this.readingForm}`,
        showsSourceFigures: true,
      };
    },
    /** Of the questions that this page shows itself. */
    ownNumbers(): number[] {
      // Compares page addresses, so a question without a page belongs to none of the forms and is
      // left out.
      return this.questionNumbers.filter(
        (number) => this.rendererForQuestion(number) === readingRendererPages[this.readingForm],
      );
    },
    // The numbers of the questions on the same material as the current one, such as 41 and 42 on a
    // shared passage.
    readingQuestionNumbers(): number[] {
      return questionsSharingMaterial(this.questions, this.question).map(({ question_no }) => question_no);
    },
    footerNextText(): string {
      if (!this.isLastQuestion) return '下一题';
      // Only a definite false means that nothing follows. While the answer is still unknown the
      // button reads '下一题型', so a full paper does not offer to hand in too early.
      return this.isFullPaperMode && this.hasNextFullQuestion !== false ? '下一题型' : '交卷';
    },
  },
  onLoad() {
    this.source ||= 'jlpt';
    // A drill replaces any entry address with the quiz home of its source, so the default source
    // has to be set first.
    if (this.isSpecialMode) this.entryUrl = buildQuizHomeUrl(this.source);
    void this.initSession();
  },
  methods: {
    initSession(): Promise<void> {
      return this.initExamSession(openingTexts, this.onQuestionsLoaded);
    },
    // The result tells whether this page shows the current question. False means that the page has
    // been replaced, that the move waits for the next show, or that rendererError holds the
    // reason.
    async onQuestionsLoaded(data: FieldsOf<SessionQuestions>): Promise<boolean> {
      this.sectionScoreTotal = sectionScoreTotal(data);
      // Not awaited: the questions can be shown before it is known whether another section
      // follows.
      void this.refreshFullExamBoundary();
      if (this.ownNumbers.includes(this.currentNo)) return true;
      // An empty page address means that no reading page can show the question. When a move fails,
      // moveAtNextShow tells a page hidden meanwhile, which will try again by itself, from a real
      // failure, which needs a message.
      if (!this.rendererForQuestion(this.currentNo)) this.rendererError = UNSUPPORTED;
      else if (!(await this.redirectToRenderer(this.currentNo, this.initSession)))
        this.rendererError = this.moveAtNextShow ? '' : '题型切换失败，请检查网络后重试';
      return false;
    },
    rendererForQuestion(questionNo: number): string {
      return readingPageForQuestion(this.questionsByNo[questionNo]);
    },
    /** The other page reads answers and position from the server, so both go there first. `again` is taken where this page was hidden meanwhile. */
    async redirectToRenderer(questionNo: number, again: () => unknown): Promise<boolean> {
      // isCurrent is asked again after each wait below, because the page may have been hidden or
      // the move overtaken in the meantime.
      const isCurrent = this.beginExamMove(again);
      const url = buildExamPageUrl(this.rendererForQuestion(questionNo), { ...this.examQuery, question: questionNo });
      // Set only by a redirect that succeeded. Every early return in leave, and a redirect that
      // failed, yields false, so callers must look at the result.
      let replaced = false;
      const leave = async (): Promise<void> => {
        const answers = await this.syncPendingAnswers();
        if (!isCurrent() || !mayGoOn(answers)) return;
        const position = await this.syncPendingPosition(questionNo);
        if (!isCurrent() || !mayGoOn(position)) return;
        // Comes last before the redirect, when nothing can stop the move any more, so that a guide
        // already read need not be passed again on the next page.
        this.handOverExamSectionGuides();
        await redirectOrRelaunch(url).then(() => (replaced = true), pageOpenFailed);
      };
      // The lock is shared with moves from the answer sheet. If it is already held and leave does
      // not run, replaced stays false.
      await whileLocked(this, 'fullPaperSheetNavigating', () => this.whileSaving(leave));
      return replaced;
    },
    async jumpToQ(questionNo: number): Promise<void> {
      if (this.readingForm !== 'image') this.$haptic.light();
      this.showCardModal = false;
      // Checked before ownership, since a question without a page is not among ownNumbers either
      // and would otherwise be sent to an empty address.
      if (!this.rendererForQuestion(questionNo)) return platform.ui.toast({ title: UNSUPPORTED });
      // After an interruption the whole jump is repeated, not just the redirect.
      if (!this.ownNumbers.includes(questionNo))
        return void (await this.redirectToRenderer(questionNo, () => this.jumpToQ(questionNo)));
      // The time of an answer counts from the loading of the section.
      const { questionShownAt } = this;
      this.showQuestion(questionNo);
      // Puts back the time read before showQuestion, which may set a new one.
      this.questionShownAt = questionShownAt;
    },
    leaveExam(): Promise<void> {
      const from = this.isSpecialMode ? 'exam-special' : 'exam-reading';
      // Without an entry address the way out leads to the paper's own page.
      const url = appendSessionReturnParams(this.entryUrl || paperDetailUrl(this.examQuery), {
        sessionId: this.sessionId,
        from,
      });
      // A drill relaunches and so clears the pages below it; the other modes go back through
      // returnToPage.
      return this.isSpecialMode ? platform.nav.relaunch(url).catch(pageOpenFailed) : returnToPage(url);
    },
  },
});

export type ReadingPage = InstanceType<typeof readingMixin>;
