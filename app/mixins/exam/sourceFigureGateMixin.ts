/*
 * Decides whether the question on screen may be answered and the paper handed in, judged by the
 * source figures. Where a question has figures, two results must agree: the check computed from
 * its data, and `sourceFigureLoad`, which the figure component fills through its ready and error
 * events. A change of question empties the load, so the component has to report again. Handing in
 * adds the data check for all of `questionsByNo`.
 */
import { defineComponent } from 'vue';
import { platform } from '../../../platform/current';
import type { SourceFigureCheck } from '../../utils/exam/figures/sourceFigureContract';
import type { SourceFigureErrorEvent, SourceFigureReadyEvent } from '../../utils/exam/figures/sourceFigureLoad';
import {
  type SourceFigureQuestionContext,
  sourceFigureQuestionContext,
  type SourceFigureStatus,
  sourceFigureStatus,
  verifyItemSourceFigures,
} from '../../utils/exam/figures/sourceFigures';
import type { SourceFigureFields } from '../../utils/exam/snapshots/sourceFigureFields';
import { assumed } from './assumed';
import type { ExamHost } from './examHostMixin';

/**
 * A function, so that each reset assigns a fresh object instead of sharing one.
 */
const nothingLoaded = () => ({ identity: '', ready: false, executionAllowed: false, error: '' });

/**
 * Lets nobody answer a question before its figures are verified and have loaded whole, nor hand in while any question's figures fail to verify.
 * The page shows `<exam-source-figures v-bind="sourceFigureProps" @ready="onSourceFigureReady" @error="onSourceFigureError" />`.
 */
export const sourceFigureGateMixin = defineComponent({
  mixins: [assumed<ExamHost>()],
  data: () => ({ sourceFigureLoad: nothingLoaded() }),
  computed: {
    currentSourceFigureItem(): SourceFigureFields | null {
      return this.questionsByNo[this.currentNo] ?? null;
    },
    currentSourceFigureStatus(): SourceFigureStatus {
      return sourceFigureStatus(this.currentSourceFigureItem);
    },
    currentSourceFigureContext(): SourceFigureQuestionContext {
      return sourceFigureQuestionContext(this.paperId, this.currentSourceFigureItem);
    },
    sourceFigureProps() {
      const item: SourceFigureFields | null = this.currentSourceFigureItem;
      return {
        sourceStatus: this.currentSourceFigureStatus as SourceFigureStatus,
        contract: item?.source_figures ?? null,
        expectedOwner: item?.source_figure_owner ?? null,
        execution: item?.source_figure_execution ?? null,
        questionContext: this.currentSourceFigureContext as SourceFigureQuestionContext,
      };
    },
    // Null means that nothing was checked because the status isn't `ready`; the gate then stays
    // closed and a ready event is ignored.
    currentSourceFigureState(): SourceFigureCheck | null {
      if (this.currentSourceFigureStatus !== 'ready') return null;
      return verifyItemSourceFigures(this.paperId, this.currentSourceFigureItem);
    },
    sourceFigureGateReady(): boolean {
      if (this.currentSourceFigureStatus === 'absent') return true;
      const state = this.currentSourceFigureState;
      const { identity, ready, executionAllowed, error } = this.sourceFigureLoad;
      // A load counts just for the figures it was reported for: if the check gives identity X
      // while the load holds Y, the gate stays closed.
      return state?.status === 'valid' && state.identity === identity && ready && executionAllowed && !error;
    },
    /** The other questions need not have been shown. */
    sourceFigureSubmissionReady(): boolean {
      const { paperId, questionsByNo } = this;
      const verifies = (item: SourceFigureFields): boolean => {
        const status = sourceFigureStatus(item);
        return status === 'absent' || (status === 'ready' && verifyItemSourceFigures(paperId, item).status === 'valid');
      };
      return this.sourceFigureGateReady && Object.values(questionsByNo).every(verifies);
    },
    // An empty text doesn't mean an open gate: while verified figures are still loading, the gate
    // is closed and this stays empty.
    sourceFigureGateError(): string {
      const status = this.currentSourceFigureStatus;
      if (status === 'invalid' || this.sourceFigureLoad.error || this.currentSourceFigureState?.status === 'error') {
        return '原卷图像来源或加载异常，请重新进入。';
      }
      return status === 'pending' ? '原卷图像来源已接入，展示与考试执行尚待验收。' : '';
    },
  },
  watch: {
    currentSourceFigureItem() {
      this.sourceFigureLoad = nothingLoaded();
    },
  },
  methods: {
    onSourceFigureReady({ identity, ready, status, executionAllowed }: SourceFigureReadyEvent) {
      const state = this.currentSourceFigureState;
      if (state?.status !== 'valid' || state.identity !== identity) return;
      // With `ready` true but a status other than `execution_ready`, the load is stored with
      // `executionAllowed` false, so the gate stays closed without an error.
      const isCleared = ready && status === 'execution_ready' && executionAllowed;
      this.sourceFigureLoad = { identity, ready, executionAllowed: isCleared, error: '' };
    },
    onSourceFigureError({ identity, code }: SourceFigureErrorEvent) {
      if (this.currentSourceFigureState?.identity !== identity) return;
      // The fallback keeps `error` filled when no code came, since the gate tests it for truth. A
      // later ready event with the same identity clears it.
      this.sourceFigureLoad = { ...nothingLoaded(), identity, error: code || 'source_figure_load_error' };
    },
    reportSourceFigureSubmissionBlock() {
      platform.ui.toast({ title: '原卷图像尚未完整显示或来源异常，暂不能交卷' });
    },
  },
});
