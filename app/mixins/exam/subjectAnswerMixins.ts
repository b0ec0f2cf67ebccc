/*
 * Builds three mixins from one factory; they differ in the endpoint asked, the questions they
 * apply to and who gets the analysis. A reveal first syncs pending answers, then asks for the key,
 * and accepts the reply if it matches the question and answer it was asked for. The key, analysis
 * and flags belong to one question with one answer, so a change of either, or of `examPageVisit`,
 * resets them and drops the running request.
 */
import { defineComponent } from 'vue';
import type { SubjectAnswer } from '../../../contract/exam/session';
import { platform } from '../../../platform/current';
import type { Endpoint } from '../../api/request/endpoints';
import { practiceApi } from '../../api/practiceApi';
import { Latest } from '../../utils/async/latest';
import type { ExamQuestion } from '../../utils/exam/questions/examQuestion';
import { codeOf } from '../../utils/exam/questions/itemFields';
import { optionDisplayLetter } from '../../utils/exam/questions/questionOptions';
import { isChoiceQuestion } from '../../utils/exam/questions/sectionFacts';
import { recordOf, textIn, trimmedText } from '../../utils/records/fields';
import { assumed } from './assumed';
import type { ExamSession } from './examSessionMixin';

interface RevealRules {
  ask: Endpoint;
  applies(question: ExamQuestion, family: string, sectionCode: string): boolean;
  /** All families get the analysis unless this says otherwise. */
  analysisFor?: string;
}

/** While one subject is practised, the right option of an answered question can be asked for without handing in. */
const subjectAnswerMixin = ({ ask, applies, analysisFor }: RevealRules) =>
  defineComponent({
    mixins: [assumed<ExamSession>()],
    // `subjectAnswerRevealed` is separate from the key: hiding the answer clears the flag but
    // leaves the key and analysis in place.
    data: () => ({
      subjectAnswerKey: '',
      subjectAnswerAnalysis: '',
      subjectAnswerRevealed: false,
      subjectAnswerLoading: false,
      subjectAnswerLoads: new Latest({ anyLogin: true }),
    }),
    computed: {
      subjectAnswerAvailable(): boolean {
        const { question } = this;
        if (!question || !this.isSubjectMode || !this.rendererReady || this.examBusy) return false;
        // An answer that matches none of the option keys counts as unanswered.
        const answered = question.options.some(({ key }) => key === question.user_answer);
        return answered && applies(question, codeOf(this.source), codeOf(this.sectionCode));
      },
      /** The letter of the right option; empty until it is known. */
      subjectAnswerText(): string {
        // The fallback covers a missing question; a key that isn't among the options gives -1 too,
        // and both lead to an empty text.
        const index = this.question?.options.findIndex(({ key }) => key === this.subjectAnswerKey) ?? -1;
        return this.subjectAnswerAvailable && index >= 0 ? optionDisplayLetter(this.subjectAnswerKey, index) : '';
      },
    },
    watch: {
      question: 'resetSubjectAnswer',
      'question.user_answer': 'resetSubjectAnswer',
      examPageVisit: 'resetSubjectAnswer',
    },
    methods: {
      // Loading is cleared here as well, because a request that is no longer the newest leaves the
      // flag alone when it finishes.
      resetSubjectAnswer() {
        this.subjectAnswerLoads.drop();
        this.subjectAnswerKey = this.subjectAnswerAnalysis = '';
        this.subjectAnswerRevealed = this.subjectAnswerLoading = false;
      },
      /** Shows the answer, or hides it again. */
      async revealSubjectAnswer(): Promise<void> {
        const { question } = this;
        if (!question || !this.subjectAnswerAvailable || !this.examPageVisible || this.subjectAnswerLoading) return;
        // Hiding needs no request, but showing the answer again passes this line and asks the
        // server anew.
        if (this.subjectAnswerRevealed) return void (this.subjectAnswerRevealed = false);

        const { question_item_id, question_no, user_answer } = question;
        const isNewest = this.subjectAnswerLoads.begin();
        const inStep = this.beginExamStep();
        const isWanted = () => inStep() && isNewest();
        this.subjectAnswerLoading = true;
        try {
          // The server must know the current choice before it is asked, since the reply's
          // `user_answer` is compared with it below. A sync that reports failure ends the reveal
          // here without the toast.
          if (!(await this.syncPendingAnswers()).ok || !isWanted()) return;
          const reply = recordOf<SubjectAnswer>(
            (await ask({ session_id: this.sessionId, question_item_id }, { silent: true })).data,
          );
          if (!isWanted()) return;
          const key = textIn(reply, 'correct_answer');
          // The ids are compared as numbers, so "12" and 12 match. `user_answer` was read before
          // the waits, so the reply is held against the choice the request was made for.
          const echoes =
            Number(reply.question_item_id) === question_item_id &&
            Number(reply.question_no) === question_no &&
            Number(reply.option_list_id) === question.option_list_id &&
            textIn(reply, 'user_answer') === user_answer;
          if (!echoes || !question.options.some((option) => option.key === key))
            throw new Error('subject_answer_unavailable');
          this.subjectAnswerKey = key;
          // With `analysisFor` set to `kaoyan`, a `gaokao` question still gets its key but an
          // empty analysis.
          this.subjectAnswerAnalysis = !analysisFor || analysisFor === this.source ? trimmedText(reply.analysis) : '';
          this.subjectAnswerRevealed = true;
        } catch {
          if (isWanted()) platform.ui.toast({ title: '答案暂时无法加载，请重试' });
        } finally {
          // Tests `isNewest` alone, not `isWanted`: if the exam step has ended but no newer
          // request began, the flag must still be cleared, or further taps would be refused. An
          // older request must not clear it for a newer one.
          if (isNewest()) this.subjectAnswerLoading = false;
        }
      },
    },
  });

const isSingleChoice = ({ question_type }: ExamQuestion): boolean =>
  ['choice_single', 'single_choice'].includes(question_type);

export const subjectVocabAnswerMixin = subjectAnswerMixin({
  ask: practiceApi.subjectVocabAnswer,
  applies: (question, family, code) =>
    isSingleChoice(question) && family === 'jlpt' && ['vocab', 'vocabulary', 'word'].includes(code),
});

export const subjectGrammarAnswerMixin = subjectAnswerMixin({
  ask: practiceApi.subjectGrammarAnswer,
  // `grammar` is accepted for three families, `language` for `jlpt` alone: `gaokao` with `grammar`
  // passes, `gaokao` with `language` doesn't.
  applies: (question, family, code) =>
    isSingleChoice(question) &&
    (code === 'grammar' ? ['jlpt', 'gaokao', 'kaoyan'].includes(family) : code === 'language' && family === 'jlpt'),
});

export const subjectClozeAnswerMixin = subjectAnswerMixin({
  ask: practiceApi.subjectClozeAnswer,
  applies: isChoiceQuestion,
  analysisFor: 'kaoyan',
});
