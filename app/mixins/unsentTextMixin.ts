import { defineComponent } from 'vue';
import { leavePage } from '../utils/navigation/leavePage';
import { leftToPage } from './leftToPage';

/** For pages on which a learner writes: asks before what was typed is lost. The page shows the confirm dialog, and leaves with `leaveText`. */
export const unsentTextMixin = defineComponent({
  computed: {
    /** Every page gives its own. */
    hasUnsentText: (): boolean => leftToPage('hasUnsentText'),
  },
  onBackPress() {
    if (this.hasUnsentText) void this.leaveText();
    return this.hasUnsentText;
  },
  onTabClose() {
    return this.hasUnsentText;
  },
  methods: {
    async leaveText(): Promise<void> {
      const question = {
        title: '放弃编辑？',
        content: '离开后，已输入的内容不会保留。',
        confirmText: '放弃',
        cancelText: '继续编辑',
      };
      if (!this.hasUnsentText || (await this.confirmDlgOpen(question)).confirm) leavePage();
    },
  },
});
