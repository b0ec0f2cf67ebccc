/*
 * Opens the exam session when the page loads and derives from its current question what is shown:
 * stem, passage, description and the label of the next button. The question, the source and the
 * mode come from examSessionMixin. While there is no question, the texts are empty, so a template
 * can read them at any time.
 */
import { defineComponent } from 'vue';
import { examSessionMixin } from '../../../mixins/exam/examSessionMixin';
import { stemWithoutNumber } from '../../../utils/exam/richText/questionNumberPrefix';
import { inlineDescription } from './instructions';

const LOAD_FAILED = '题目加载失败，请检查网络后重试';

const openingTexts = {
  noSession: LOAD_FAILED,
  noQuestions: LOAD_FAILED,
  emptySection: '当前题型暂无可用题目，请返回试卷确认题库配置',
  ended: '该练习已结束、已失效或与当前试卷不匹配。请返回记录页查看结果或重新开始。',
};

/** What the vocabulary and the grammar page have in common. */
export const choiceSectionMixin = defineComponent({
  mixins: [examSessionMixin],
  computed: {
    isJlpt(): boolean {
      // An empty source counts as JLPT, and case does not matter. leadsToNextSection is stricter
      // and wants exactly 'jlpt'.
      return ['', 'jlpt'].includes(this.source.toLowerCase());
    },
    leadsToNextSection(): boolean {
      return this.source === 'jlpt' && this.isFullPaperMode;
    },
    stem(): { text: string; html: string } {
      return this.question ? stemWithoutNumber(this.question) : { text: '', html: '' };
    },
    hasStem(): boolean {
      return Boolean(this.stem.text || this.stem.html);
    },
    hasPassage(): boolean {
      return Boolean(this.question?.passage_text.trim() || this.question?.passage_html.trim());
    },
    description(): string {
      return this.question && this.isJlpt ? inlineDescription(this.question, this.stem.text) : '';
    },
    footerNextText(): string {
      if (!this.isLastQuestion) return '下一题';
      if (!this.isFullPaperMode) return '交卷';
      // Only a plain false takes 下一题型 away, so the label stays while the boundary is not known
      // yet.
      return this.leadsToNextSection && this.hasNextFullQuestion !== false ? '下一题型' : '下一题';
    },
  },
  onLoad() {
    void this.initSession();
  },
  methods: {
    initSession(): Promise<void> {
      return this.initExamSession(openingTexts, () =>
        this.leadsToNextSection ? this.refreshFullExamBoundary() : undefined,
      );
    },
  },
});

export type ChoiceSectionPage = InstanceType<typeof choiceSectionMixin>;
