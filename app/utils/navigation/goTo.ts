import { platform } from '../../../platform/current';
import { haptics } from '../haptics';
import { pageOpenFailed } from './pageOpenFailed';

/** Opens a page in answer to a tap. */
export function goTo(url: string): void {
  haptics.light();
  platform.nav.push(url).catch(pageOpenFailed);
}
