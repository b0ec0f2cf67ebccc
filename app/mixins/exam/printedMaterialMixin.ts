import { defineComponent } from 'vue';
import { optionLabelsOf } from '../../utils/exam/snapshots/optionLabels';
import { assumed } from './assumed';
import type { ExamSession } from './examSessionMixin';
import { sourceFigureGateMixin } from './sourceFigureGateMixin';

/**
 * For the pages that show what a paper printed: a question stays closed until its figures and the labels of its options are verified.
 * It stands after `examSessionMixin`, whose gate and hand-in it takes over.
 */
export const printedMaterialMixin = defineComponent({
  mixins: [assumed<ExamSession>(), sourceFigureGateMixin],
  computed: {
    /** Override: what the gate says of labels that don't verify. A page without such a text letters its options itself. */
    optionLabelFailure: (): string => '',
    printedLabels(): string[] | null {
      return this.question && this.optionLabelFailure ? optionLabelsOf(this.question, this.paperId) : [];
    },
    /** For `ExamOptionList`. */
    optionLabels(): string[] {
      return this.printedLabels ?? this.question!.options.map(() => '-');
    },
    examGateReady(): boolean {
      return this.sourceFigureGateReady && this.printedLabels !== null;
    },
    examGateError(): string {
      if (!this.rendererReady) return '';
      return this.printedLabels ? this.sourceFigureGateError : this.optionLabelFailure;
    },
  },
  methods: {
    mayHandIn(): boolean {
      if (!this.sourceFigureSubmissionReady) this.reportSourceFigureSubmissionBlock();
      return this.sourceFigureSubmissionReady;
    },
  },
});
