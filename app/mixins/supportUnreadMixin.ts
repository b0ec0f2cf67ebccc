import { defineComponent } from 'vue';
import { platform } from '../../platform/current';
import { supportApi } from '../api/supportApi';
import { fetchSupportUnread, subscribeSupportUnread } from '../utils/support/supportUnread';

/** `supportUnreadCount`: replies of the customer service that wait, asked for anew at every show. */
export const supportUnreadMixin = defineComponent({
  data: () => ({ supportUnreadCount: 0, endSupportUnread: () => {} }),
  onLoad() {
    this.endSupportUnread = subscribeSupportUnread(
      ({ unreadCount }) => (this.supportUnreadCount = unreadCount),
      platform.storage,
    );
  },
  onShow() {
    void fetchSupportUnread(supportApi, platform.storage, { force: true });
  },
  onUnload() {
    this.endSupportUnread();
  },
});
