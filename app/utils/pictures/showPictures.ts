import { platform } from '../../../platform/current';

/** In full size. The phone itself tells when it cannot. */
export const showPictures = (urls: string[], current = 0): void =>
  void platform.ui.previewImages({ urls, current }).catch(() => {});
