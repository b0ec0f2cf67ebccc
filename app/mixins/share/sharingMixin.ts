import { defineComponent } from 'vue';
import { platform } from '../../../platform/current';
import { shareBaseLink } from '../../config';
import { whileLocked } from '../../utils/async/whileLocked';
import { shareCustomContent, type SharedContent } from '../../utils/share/share';

/** Shares a text of the page's own: one at a time, and with no word on its outcome once the page is closed. */
export const sharingMixin = defineComponent({
  data: () => ({ sharing: false, pageAlive: true }),
  onUnload() {
    this.pageAlive = false;
  },
  methods: {
    shareText(content: SharedContent): Promise<void> {
      this.$haptic.light();
      return whileLocked(this, 'sharing', async () => {
        await shareCustomContent({ href: shareBaseLink, ...content }, platform, { isCurrent: () => this.pageAlive });
      });
    },
  },
});
