import { defineComponent, inject, type InjectionKey } from 'vue';
import { examAnswersMixin } from './examAnswersMixin';
import { examHostMixin } from './examHostMixin';
import { examMovesMixin } from './examMovesMixin';
import { examOpeningMixin } from './examOpeningMixin';
import { examSectionGuideMixin } from './examSectionGuideMixin';
import { examSubmitMixin } from './examSubmitMixin';
import { examTimerMixin } from './examTimerMixin';
import { explanationMixin } from './explanationMixin';
import { liveExamContentMixin } from './liveExamContentMixin';
import { questionSwipeMixin, type QuestionSwipeTarget } from './questionSwipeMixin';

const PAGE_KEY = Symbol('examSession');

/**
 * All that answering pages have in common. A page
 *
 * 1. describes itself in the computed `examPage` (`ExamPageOptions`);
 * 2. calls `initExamSession(texts)` when it loads;
 * 3. draws `question` inside `ExamSessionFrame`, in an `ExamQuestionArea` and an `ExamSessionDrawer`, and answers with `submitAnswer(key)`
 *    or `queueAnswer(question, text)`.
 *
 * Queues, clock, guide, answer card, moves between sections, live corrections, explanation, hand-in and the way back then work by
 * themselves. What a page does otherwise it overrides: the members meant for that say "Override" in the mixins below.
 */
export const examSessionMixin = defineComponent({
  mixins: [
    examHostMixin,
    examAnswersMixin,
    examTimerMixin,
    examSubmitMixin,
    examMovesMixin,
    liveExamContentMixin,
    examOpeningMixin,
    examSectionGuideMixin,
    explanationMixin,
    questionSwipeMixin,
  ],
  provide(): object {
    return { [PAGE_KEY]: this };
  },
  computed: {
    questionSwipeTarget(): QuestionSwipeTarget {
      return {
        numbers: this.questionNumbers,
        current: this.currentNo,
        blocked: !this.rendererReady || this.examBusy || this.fullPaperSheetNavigating || this.showCardModal,
        previous: this.prevQuestion,
        next: this.nextQuestion,
      };
    },
  },
  onBackPress(): boolean {
    if (!this.liveExamUpdating) void this.goBack();
    return true;
  },
});

export type ExamSession = typeof examSessionMixin;
type ExamSessionPage = InstanceType<ExamSession>;

/** For the `setup` of a component that stands on an answering page: that page. */
export const useExamPage = <Page = ExamSessionPage>(): { page: Page } => ({
  page: inject(PAGE_KEY as InjectionKey<Page>)!,
});
