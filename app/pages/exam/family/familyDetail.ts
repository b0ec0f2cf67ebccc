import { defineComponent } from 'vue';
import { platform } from '../../../../platform/current';
import {
  fetchPaperRecords,
  type PaperRecordList,
  type PaperRecordSummary,
} from '../../../utils/exam/papers/paperRecords';
import { leavePage } from '../../../utils/navigation/leavePage';
import PaperDetailPage from '../paper-detail.vue';

/** What the page of a gaokao and of a kaoyan paper do otherwise than that of a JLPT paper. */
export const familyDetail = defineComponent({
  extends: PaperDetailPage,
  computed: {
    subjectRefusal: (): string => '该科目缺少有效板块信息，请刷新试卷后重试',
    recordsLoadingText: (): string => '正在加载考试记录…',
    recordsError(): string {
      return this.records.failure || !this.paperId ? '考试记录加载失败，请重试' : '';
    },
    /** After a failed load the record from before may no longer be the latest. */
    latestRecord(): PaperRecordSummary | undefined {
      return this.recordsError ? undefined : this.records.value?.list[0];
    },
  },
  methods: {
    async askForRecords(): Promise<PaperRecordList> {
      const records = await fetchPaperRecords(this.paperId, this.source);
      const areOwn = records.list.every(({ sessionId, paperId }) => sessionId && String(paperId) === this.paperId);
      if (!areOwn) throw new Error('paper_records_invalid');
      return records;
    },
    goAllRecords() {
      this.$haptic.light();
      platform.nav.push(this.recordsUrl).catch(() => platform.ui.toast({ title: '打开记录失败，请重试' }));
    },
    goBack(): void {
      void leavePage('/pages/quiz/index');
    },
  },
});
