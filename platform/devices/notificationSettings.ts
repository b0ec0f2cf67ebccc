import { platform } from '../current';

const choices = [
  { text: '允许通知', status: 'authorized', channelsOff: false },
  { text: '关闭通知', status: 'denied', channelsOff: false },
  { text: '允许通知，但关闭所有通知类别', status: 'authorized', channelsOff: true },
] as const;

/** What a simulated phone knows about the app's notifications, with its prompt and its page in the system's settings. */
export class NotificationSettings {
  status: 'not determined' | 'authorized' | 'denied' = 'not determined';
  channelsOff = false;

  constructor(private readonly hasChannels = true) {}

  /** A system asks once; after that only its settings change the answer. */
  async prompt(): Promise<void> {
    if (this.status !== 'not determined') return;
    const { confirm } = await platform.ui.modal({
      title: '允许“Varnelo”向你发送通知吗？',
      confirmText: '允许',
      cancelText: '不允许',
    });
    this.status = confirm ? 'authorized' : 'denied';
  }

  /** The settings are another app: ours is hidden while they are open. */
  async open(): Promise<void> {
    const offered = choices.filter(({ channelsOff }) => this.hasChannels || !channelsOff);
    globalThis.dispatchEvent?.(new Event('pagehide'));
    const choice = await platform.ui
      .actionSheet({ title: '设置 › Varnelo › 通知', items: offered.map(({ text }) => text), cancelText: '返回应用' })
      .then(
        ({ tapIndex }) => offered[tapIndex],
        () => undefined,
      );
    this.status = choice?.status ?? this.status;
    this.channelsOff = choice?.channelsOff ?? this.channelsOff;
    globalThis.dispatchEvent?.(new Event('pageshow'));
  }
}
