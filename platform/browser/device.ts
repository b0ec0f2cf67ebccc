import { PlatformFailure } from '../failure';
import type { Device, Messages, Permission, ShareContent, SystemInfo } from '../platform';
import { WECHAT_LINK } from '../wechatLink';
import { blobOf } from './fileStore';

/** The size of type that browsers begin with. */
const USUAL_TYPE_PX = 16;

const TICK_MS = 12;

/** `frame` answers the element in which the app is drawn: on a wide screen that is not the window. */
export function createDevice(frame: () => HTMLElement, version: { name: string; code: string }, ui: Sheets): Device {
  return {
    systemInfo: () => systemInfo(frame(), version),
    buildMark: readBuildMark(),
    setClipboard,
    share: (content) => share(content, ui),
    ...('vibrate' in navigator && { vibrate: () => void navigator.vibrate(TICK_MS) }),
    ...('wakeLock' in navigator && { keepScreenOn: createWakeLock() }),
    dial,
    insideWechat: /MicroMessenger/i.test(navigator.userAgent),
    openOutside,
    microphonePermission: watchMicrophonePermission(),
    prefersReducedMotion: () => matchMedia('(prefers-reduced-motion: reduce)').matches,
    typeScale: () => parseFloat(getComputedStyle(document.documentElement).fontSize) / USUAL_TYPE_PX,
  };
}

/** The build writes it into the page. */
function readBuildMark(): { revision: string; time: string } {
  const mark = document.querySelector<HTMLMetaElement>('meta[name="build"]')?.content ?? '';
  const [revision = '', time = ''] = mark.split(' ');
  return { revision, time };
}

function systemInfo(frame: HTMLElement, version: { name: string; code: string }): SystemInfo {
  const statusBarHeight = frame.querySelector<HTMLElement>('[data-status-bar]')?.offsetHeight ?? 0;
  const { osName, osVersion } = operatingSystem(navigator.userAgent);
  return {
    windowWidth: frame.clientWidth,
    windowHeight: frame.clientHeight,
    screenHeight: frame.clientHeight,
    statusBarHeight,
    safeAreaInsets: { top: statusBarHeight, bottom: bottomInset(frame) },
    platform: 'web',
    osName,
    osVersion,
    system: `${osName} ${osVersion}`.trim(),
    brand: '',
    appVersion: version.name,
    appVersionCode: version.code,
  };
}

/** Only styles know the strip that a phone without a home button keeps free. */
function bottomInset(frame: HTMLElement): number {
  const probe = document.createElement('div');
  probe.style.cssText = 'position:absolute;visibility:hidden;height:env(safe-area-inset-bottom,0px)';
  frame.append(probe);
  const height = probe.offsetHeight;
  probe.remove();
  return height;
}

const SYSTEMS: readonly [name: string, pattern: RegExp][] = [
  ['ios', /(?:iPhone|iPad).*? OS ([\d_]+)/],
  ['android', /Android ([\d.]+)/],
  ['windows', /Windows NT ([\d.]+)/],
  ['macos', /Mac OS X ([\d_]+)/],
  ['linux', /Linux/],
];

function operatingSystem(userAgent: string): { osName: string; osVersion: string } {
  for (const [osName, pattern] of SYSTEMS) {
    const found = pattern.exec(userAgent);
    if (found) return { osName, osVersion: (found[1] ?? '').replaceAll('_', '.') };
  }
  return { osName: 'unknown', osVersion: '' };
}

async function setClipboard(text: string | Promise<string>): Promise<void> {
  try {
    if (typeof text === 'string') return await navigator.clipboard.writeText(text);
    // WebKit opens it for the moment of the tap only.
    const promised = text.then((words) => new Blob([words], { type: 'text/plain' }));
    await navigator.clipboard.write([new ClipboardItem({ 'text/plain': promised })]);
  } catch {
    // Also where the address is not secure and there is no clipboard at all.
    throw new PlatformFailure('setClipboardData:fail the browser refused');
  }
}

type Sheets = Pick<Messages, 'actionSheet' | 'toast'>;

async function share({ kind, title, summary = '', link, imagePath }: ShareContent, ui: Sheets): Promise<void> {
  const content: ShareData = {};
  if (title) content.title = title;
  if (summary) content.text = summary;
  // Whoever receives both puts one behind the other: an address that the text names would be read twice.
  if (link && !summary.includes(link)) content.url = link;
  if (kind === 'image' && imagePath) content.files = [await blobOf(imagePath)];
  if ('canShare' in navigator && navigator.canShare(content)) {
    try {
      return await navigator.share(content);
    } catch (failure) {
      // Anything else, such as a tap that is too long ago, leaves the other ways.
      if (failure instanceof DOMException && failure.name === 'AbortError')
        throw new PlatformFailure('share:fail cancel');
    }
  }
  if (kind !== 'text') throw new PlatformFailure('share:fail not supported');
  await shareByHand([title, summary, content.url].filter(Boolean).join('\n'), ui);
}

/** Most browsers of a computer have no share sheet. */
async function shareByHand(text: string, ui: Sheets): Promise<void> {
  const { tapIndex } = await ui.actionSheet({ title: text, items: ['复制', '邮件'] });
  if (tapIndex === 1) {
    location.href = `mailto:?body=${encodeURIComponent(text)}`;
    return;
  }
  await setClipboard(text);
  ui.toast({ title: '已复制，去粘贴给朋友吧' });
}

/** The browser drops the lock whenever the app is hidden, so it is taken again at every return. */
function createWakeLock(): (on: boolean) => void {
  let wanted = false;
  let lock: Promise<WakeLockSentinel | undefined> | undefined;
  const take = (): void => {
    if (wanted && document.visibilityState === 'visible')
      lock = navigator.wakeLock.request('screen').catch(() => undefined);
  };
  document.addEventListener('visibilitychange', take);
  return (on) => {
    if (wanted === on) return;
    wanted = on;
    if (on) take();
    else void lock?.then((held) => held?.release());
  };
}

async function dial(number: string): Promise<void> {
  if (!/\d/.test(number)) throw new PlatformFailure('makePhoneCall:fail no number');
  location.href = `tel:${number.replace(/[^\d+*#]/g, '')}`;
}

async function openOutside(url: string): Promise<void> {
  // The browser hands it to the system and stays where it is; it doesn't tell whether an app took it.
  if (url === WECHAT_LINK) return location.assign(url);
  // Addresses come from the server, too: one that carries a script must not run.
  if (!/^(https?|mailto):/i.test(url)) throw new PlatformFailure('openURL:fail not a web address');
  const opened = window.open(url, '_blank');
  if (!opened) throw new PlatformFailure('openURL:fail the browser refused');
  opened.opener = null;
}

/** Pages ask in passing and cannot wait, the browser answers later: keep the last answer. */
function watchMicrophonePermission(): () => Permission {
  let permission: Permission = 'undetermined';
  const read = (status: PermissionStatus): void => {
    permission = status.state === 'prompt' ? 'undetermined' : status.state;
  };
  navigator.permissions?.query({ name: 'microphone' as PermissionName }).then(
    (status) => {
      read(status);
      status.onchange = () => read(status);
    },
    () => {}, // This browser does not tell.
  );
  return () => permission;
}
