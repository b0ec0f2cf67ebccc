/*
 * Gives a component two actions on a share link, opening the share and copying, which shut each
 * other out through the flags `linkSharing` and `linkCopying`. Each action takes a ticket from
 * `links` when it begins and asks it before it speaks, so an action overtaken by `drop()` ends in
 * silence. Unmounting drops the ticket too.
 */
import { defineComponent } from 'vue';
import { platform } from '../../../platform/current';
import { shareBaseLink } from '../../config';
import { Latest } from '../../utils/async/latest';
import { whileLocked } from '../../utils/async/whileLocked';
import { shareAppLink } from '../../utils/share/share';
import { getShareLink, type ShareScene } from '../../utils/share/shareConfig';
import { toast } from '../../utils/toast';

/** Shares or copies a link, one at a time. A sheet that closes calls `links.drop()`: what ends later does and says nothing. */
export const shareLinkMixin = defineComponent({
  data: () => ({ linkSharing: false, linkCopying: false, links: new Latest() }),
  beforeUnmount() {
    this.links.drop();
  },
  methods: {
    async shareLink(scene: ShareScene, base = shareBaseLink): Promise<void> {
      if (this.linkCopying) return;
      await whileLocked(this, 'linkSharing', async () => {
        const isCurrent = this.links.begin();
        await shareAppLink(scene, base, platform, { isCurrent }).catch(
          () => isCurrent() && toast('分享未打开，请重试或复制链接'),
        );
      });
    },
    /** `lead` stands before the link. */
    async copyLink(scene: ShareScene, { base = shareBaseLink, lead = '' } = {}): Promise<void> {
      if (this.linkSharing) return;
      await whileLocked(this, 'linkCopying', async () => {
        const isCurrent = this.links.begin();
        // Handed to the clipboard as a promise, without waiting for the link here. The throw
        // rejects it once the ticket is void, so a late link never becomes the text to copy.
        const text = getShareLink(scene, base).then((link) => {
          if (!isCurrent()) throw new Error('Whoever wanted the link has left');
          return lead + link;
        });
        // Both outcomes turn into a message, so a failed link and a refused clipboard end alike
        // and nothing is thrown further.
        const told = await platform.device.setClipboard(text).then(
          () => '分享链接已复制',
          () => '复制失败，请重试',
        );
        if (isCurrent()) toast(told);
      });
    },
  },
});
