import { defineComponent } from 'vue';
import { fetchPaperRecords, type PaperRecordList } from '../../../utils/exam/papers/paperRecords';
import { leavePage } from '../../../utils/navigation/leavePage';
import PaperDetailPage from '../paper-detail.vue';

/** What the page of a gaokao and of a kaoyan paper do otherwise than that of a JLPT paper. */
export const familyDetail = defineComponent({
  extends: PaperDetailPage,
  computed: {
    questionUnit: (): string => '题',
    recordsError(): string {
      return this.records.failure && '考试记录加载失败，请重试';
    },
  },
  methods: {
    async askForRecords(): Promise<PaperRecordList> {
      const records = await fetchPaperRecords(this.paperId, this.source);
      const areOwn = records.list.every(({ sessionId, paperId }) => sessionId && String(paperId) === this.paperId);
      if (!areOwn) throw new Error('paper_records_invalid');
      return records;
    },
    goBack(): void {
      void leavePage('/pages/quiz/index');
    },
  },
});
