import { platform } from '../../../platform/current';
import { pageOpenFailed } from './pageOpenFailed';

/** Opens a page in the place of the one on top. */
export const replacePage = (url: string): void => void platform.nav.redirect(url).catch(pageOpenFailed);
