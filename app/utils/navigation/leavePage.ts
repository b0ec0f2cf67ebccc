import { platform } from '../../../platform/current';
import { haptics } from '../haptics';
import { pageOpenFailed } from './pageOpenFailed';

/** Back to where the learner came from. A page that was opened from outside has nothing below it, and leads to `home`. */
export function leavePage(home = '/pages/index/index'): void {
  haptics.light();
  const { nav } = platform;
  nav.back().catch(() => nav.relaunch(home).catch(pageOpenFailed));
}
