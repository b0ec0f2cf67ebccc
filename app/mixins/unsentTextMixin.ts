import { defineComponent } from 'vue';
import { platform } from '../../platform/current';
import { leavePage } from '../utils/navigation/leavePage';
import { leftToPage } from './leftToPage';

/**
 * For pages on which a learner writes: asks before something is lost that the server does not have, also while it is on its way there. The page
 * shows the confirm dialog, leaves with `leaveText`, and notes in `sentText` what the server has.
 */
export const unsentTextMixin = defineComponent({
  data: () => ({ sentText: '' }),
  computed: {
    /** All that would be lost, with the paths of its pictures. Every page gives its own. */
    writtenText: (): string => leftToPage('writtenText'),
    hasUnsentText(): boolean {
      return this.writtenText !== this.sentText;
    },
  },
  onBackPress() {
    if (this.hasUnsentText) void this.leaveText();
    return this.hasUnsentText;
  },
  onTabClose() {
    return this.hasUnsentText;
  },
  methods: {
    async mayLoseText(): Promise<boolean> {
      // The indicator of an upload would lie over the question.
      platform.ui.hideLoading();
      const question = {
        title: '放弃编辑？',
        content: '离开后，还没有提交成功的内容不会保留。',
        confirmText: '放弃',
        cancelText: '继续编辑',
      };
      return !this.hasUnsentText || (await this.confirmDlgOpen(question)).confirm;
    },
    async leaveText(home?: string): Promise<void> {
      if (await this.mayLoseText()) leavePage(home);
    },
  },
});
