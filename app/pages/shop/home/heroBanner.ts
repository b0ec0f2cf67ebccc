/*
 * Reads a shop banner and acts on a tap. readBanner fills gaps with defaults, so even a call
 * without a row gives a picture and a title, but no link. onHeroTap then goes by link and
 * linkType: it does nothing, copies the link, switches tab or opens a page.
 */
import type { Banner } from '../../../../contract/banner';
import { platform } from '../../../../platform/current';
import { routes } from '../../../routes';
import { haptics } from '../../../utils/haptics';
import { pageOpenFailed } from '../../../utils/navigation/pageOpenFailed';
import { mediaUrl } from '../../../utils/pictures/mediaUrl';
import { type FieldsOf, wordIn } from '../../../utils/records/fields';

interface HeroBanner {
  picture: string;
  /** What the picture says, for those who cannot see it. */
  title: string;
  link: string;
  linkType: string;
}

export const readBanner = (row: FieldsOf<Banner> = {}): HeroBanner => ({
  picture: mediaUrl(wordIn(row, 'image_full', 'image')) || '/static/hero/shop-hero-banner.png',
  title: wordIn(row, 'title') || '精选推荐',
  link: wordIn(row, 'link'),
  linkType: wordIn(row, 'link_type') || 'none',
});

export function onHeroTap({ link, linkType }: HeroBanner): void {
  if (!link || linkType === 'none') return;
  haptics.light();
  const { device, nav, ui } = platform;
  if (linkType === 'url') {
    device.setClipboard(link).then(
      () => ui.toast({ title: '链接已复制' }),
      () => {},
    );
    return;
  }
  // Matched by its beginning, so a link with a query still finds its tab; the switch gets the bare
  // path and drops the rest.
  const tab = routes.find(({ path, isTabBar }) => isTabBar && link.startsWith(`/${path}`));
  (tab ? nav.switchTab(`/${tab.path}`) : nav.push(link)).catch(pageOpenFailed);
}
