import { defineComponent } from 'vue';
import { platform } from '../../../platform/current';
import { whileLocked } from '../../utils/async/whileLocked';
import { buildExplanationUrl, isWritingItem } from '../../utils/exam/explanation/explanationUrls';
import { mayGoOn, nothingPending, type QueueDrainResult } from '../../utils/exam/session/sessionQueue';
import { assumed } from './assumed';
import type { ExamAnswers } from './examAnswersMixin';
import type { ExamHost } from './examHostMixin';
import type { LiveExamContent } from './liveExamContentMixin';

/** "题目详解" in the header of an answering page. */
export const explanationMixin = defineComponent({
  mixins: [assumed<ExamHost>(), assumed<ExamAnswers>(), assumed<LiveExamContent>()],
  data: () => ({ examExplanationOpening: false }),
  computed: {
    /** Empty where there is nothing to explain. */
    examExplanationUrl(): string {
      const { question, examPage } = this;
      const sectionCode = question?.section_code || this.sectionCode || examPage.section;
      if (!question || isWritingItem(question, sectionCode)) return '';
      const query = {
        mode: this.examMode,
        session_id: this.sessionId,
        paper_id: this.paperId || 0,
        question_item_id: question.question_item_id,
        question_no: this.currentNo,
        section_code: sectionCode,
        return_page: examPage.returnPage,
        source: this.source,
      };
      return buildExplanationUrl(query, examPage.section === 'listening');
    },
    examExplanationReady(): boolean {
      return this.examShown && this.examExplanationUrl !== '' && !this.liveExamUpdating;
    },
  },
  methods: {
    /** Override on the translation page: saves the text in its field. */
    async saveTranslationDraft(_showToast = true): Promise<QueueDrainResult> {
      return nothingPending;
    },
    /** Override: silences the page before its explanation opens, outside a whole paper. */
    pauseExamAudio(): void {},

    async openQuestionExplanation(): Promise<void> {
      const url = this.examExplanationUrl;
      const inStep = this.beginExamStep();
      const isCurrent = () => inStep() && this.examExplanationReady && this.examExplanationUrl === url;
      const tell = (title: string) => void (isCurrent() && platform.ui.toast({ title }));
      if (!isCurrent()) return;

      await whileLocked(this, 'examExplanationOpening', async () => {
        // Outside a whole paper, the server explains a question only once it holds an answer to it.
        if (!this.isFullPaperMode) {
          if (!mayGoOn(await this.saveTranslationDraft(false))) return tell('译文暂未保存，请检查网络后重试');
          if (isCurrent() && !mayGoOn(await this.syncPendingAnswers(false)))
            return tell('答案暂未保存，请检查网络后重试');
          if (!isCurrent()) return;
        }
        if (!this.isFullPaperMode) this.pauseExamAudio();
        this.$haptic.light();
        await platform.nav.push(url).catch(() => tell('题目详解暂时无法打开，请重试'));
      });
    },
  },
});
