/*
 * Shows the phone's permission to notify, asks for it where asking can help, and otherwise leads
 * to the system settings. Both `refresh` and `manage` go through `afterReading`, which reads the
 * present status before it runs their step. After each wait the code checks that its reading is
 * still the current one, so an answer that was overtaken or dropped neither changes `status` nor
 * shows a toast.
 */
import { platform } from '../../../../platform/current';
import { Latest } from '../../../utils/async/latest';
import {
  createNotificationPermission,
  type NotificationPermissionStatus,
  notificationPermissionText,
} from '../../../utils/notifications/notificationPermission';
import { toast } from '../../../utils/toast';

type Statuses = readonly NotificationPermissionStatus[];

/** On Android asking also lays the channel, so it is worth it in more states than the first. */
const askedOnAndroid: Statuses = ['authorized', 'denied', 'channel blocked'];
const changedInSettings: Statuses = [...askedOnAndroid, 'provisional', 'ephemeral'];

/** The system's permission to notify, as a page shows and manages it. It may lie in `data`. */
export class SystemPermission {
  status: NotificationPermissionStatus = 'unknown';
  busy = false;
  private readonly readings = new Latest({ anyLogin: true });

  /** An answer that comes after this changes nothing and shows nothing. */
  drop(): void {
    this.readings.drop();
    // A dropped reading no longer counts as current and so leaves `busy` alone at its end; without
    // this line the flag would stay set.
    this.busy = false;
  }

  refresh(): Promise<void> {
    return this.afterReading(async () => {});
  }

  async manage(): Promise<void> {
    if (this.busy) return;
    // Noted before the new reading. After a 'config error' a tap only reads again, and speaks up
    // if the error is still there.
    const wasBroken = this.status === 'config error';
    await this.afterReading(async (isCurrent) => {
      if (!wasBroken) await this.askOrOpen(isCurrent);
      else if (this.status === 'config error') toast('请更新 App 安装包后重试');
    });
  }

  private async afterReading(step: (isCurrent: () => boolean) => Promise<void>): Promise<void> {
    const isCurrent = this.readings.begin();
    this.busy = true;
    try {
      const status = await createNotificationPermission().read();
      if (!isCurrent()) return;
      this.status = status;
      await step(isCurrent);
    } finally {
      // An overtaken reading must not clear the flag that a newer one has set.
      if (isCurrent()) this.busy = false;
    }
  }

  private async askOrOpen(isCurrent: () => boolean): Promise<void> {
    const before = this.status;
    // On iOS only the first state is worth a request; a status of 'denied' there goes straight to
    // the settings.
    if (before === 'not determined' || (platform.native?.os === 'Android' && askedOnAndroid.includes(before))) {
      const after = await createNotificationPermission().request();
      if (!isCurrent()) return;
      this.status = after;
      toast(notificationPermissionText(after));
      if (after === 'denied') return this.offerSettings(isCurrent);
      // A fresh grant ends here. On Android, 'authorized' before and after goes on to the
      // settings, the place to change it.
      if (after === 'authorized' && before !== 'authorized') return;
    }
    if (changedInSettings.includes(this.status)) await this.openSettings(isCurrent);
    else toast(notificationPermissionText(this.status));
  }

  private async offerSettings(isCurrent: () => boolean): Promise<void> {
    const { confirm } = await platform.ui.modal({
      title: '系统通知未开启',
      content: '可在系统设置中为Varnelo开启通知。拒绝不影响在消息中心查看消息。',
      confirmText: '前往设置',
      cancelText: '暂不开启',
    });
    if (confirm && isCurrent()) await this.openSettings(isCurrent);
  }

  private async openSettings(isCurrent: () => boolean): Promise<void> {
    const isOpened = await createNotificationPermission().openSettings();
    if (!isOpened && isCurrent()) toast('请在手机系统设置中打开Varnelo通知');
  }
}
