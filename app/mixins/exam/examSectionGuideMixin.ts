import { defineComponent } from 'vue';
import { platform } from '../../../platform/current';
import type { Platform } from '../../../platform/platform';
import { buildSectionGuideModel, type SectionGuideModel } from '../../utils/exam/guide/sectionGuideModel';
import { codeOf } from '../../utils/exam/questions/itemFields';
import { assumed } from './assumed';
import type { ExamHost } from './examHostMixin';

/** By phone: what the page before has handed over. */
const handedOver = new WeakMap<Platform, Set<string>>();

/** When the guide stands before the questions: at each load of a page, and whenever the learner comes into another section on it. */
export const examSectionGuideMixin = defineComponent({
  mixins: [assumed<ExamHost>()],
  data: () => ({ examSectionGuideConfirmed: new Set<string>(), examSectionGuideReview: false }),
  onLoad() {
    this.examSectionGuideConfirmed = handedOver.get(platform) ?? this.examSectionGuideConfirmed;
    handedOver.delete(platform);
  },
  computed: {
    examSectionGuideModel(): SectionGuideModel | null {
      // The drills of these families are no sections of a paper.
      if (this.isSpecialMode && ['jlpt', 'gaokao', 'kaoyan'].includes(codeOf(this.source))) return null;
      const { questions: items, currentNo, sessionId, examMode, examTypeId, level } = this;
      return buildSectionGuideModel({
        items,
        currentNo,
        sessionId,
        examMode,
        examTypeId,
        level,
        examCategory: this.source,
        paperYear: this.year,
        sectionName: this.sectionName || this.pageHeaderTitle,
        combineSections: this.examPage.combinedGuide && this.isFullPaperMode,
      });
    },
    /** A recording must not start by itself while this holds. */
    examSectionGuidePending(): boolean {
      const model = this.examSectionGuideModel;
      return model !== null && (this.examSectionGuideReview || !this.examSectionGuideConfirmed.has(model.key));
    },
    examSectionGuideVisible(): boolean {
      return this.examSectionGuidePending && this.examShown && !this.examAudioPlaying;
    },
  },
  methods: {
    confirmExamSectionGuide() {
      if (!this.examSectionGuideModel || !this.examShown) return;
      this.examSectionGuideConfirmed.add(this.examSectionGuideModel.key);
      this.examSectionGuideReview = false;
      this.onExamSectionGuideConfirmed();
    },
    /** Before the page gives way to another one of its section: what was read here is not shown again there. */
    handOverExamSectionGuides() {
      handedOver.set(platform, this.examSectionGuideConfirmed);
    },
    reviewExamSectionGuide() {
      if (this.examSectionGuideModel && !this.examAudioPlaying) this.examSectionGuideReview = true;
    },
    /** Override: the learner has entered the section. */
    onExamSectionGuideConfirmed(): void {},
  },
});
