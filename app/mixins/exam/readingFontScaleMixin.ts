import { defineComponent } from 'vue';
import { platform } from '../../../platform/current';
import ExamReadingFontControl from '../../components/exam/answering/ExamReadingFontControl.vue';
import { normalizeReadingFontScale, readingFontVars } from '../../utils/exam/display/readingFont';
import { safeGetStorage, safeSetStorage } from '../../utils/storage/safeStorage';

const SCALE_KEY = 'exam_reading_font_scale_v1';

/**
 * One size of text for all reading pages of this phone. A page puts `readingFontVars` into the style of its root, and
 * `<exam-reading-font-control :scale="readingFontScale" @change="setReadingFontScale" />` into its header.
 */
export const readingFontScaleMixin = defineComponent({
  components: { ExamReadingFontControl },
  data: () => ({ readingFontScale: 1 }),
  computed: {
    readingFontVars(): Record<string, string> {
      return readingFontVars(this.readingFontScale);
    },
  },
  onShow() {
    this.readingFontScale = normalizeReadingFontScale(
      safeGetStorage(platform.storage, SCALE_KEY) || this.readingFontScale,
    );
  },
  methods: {
    setReadingFontScale(value: number) {
      this.readingFontScale = normalizeReadingFontScale(value);
      safeSetStorage(platform.storage, SCALE_KEY, this.readingFontScale);
    },
  },
});
