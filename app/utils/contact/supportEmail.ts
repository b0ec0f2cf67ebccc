import { platform } from '../../../platform/current';
import { defaultSupportEmail, retiredSupportEmail } from '../../config';

/** The address to show for the one that the server names. */
export const shownSupportEmail = (named: string): string =>
  named && named !== retiredSupportEmail ? named : defaultSupportEmail;

export function copyEmail(address: string): void {
  platform.device.setClipboard(address).then(
    () => platform.ui.toast({ title: '邮箱已复制', icon: 'success' }),
    // The address stands on the page, to be copied by hand.
    () => {},
  );
}
