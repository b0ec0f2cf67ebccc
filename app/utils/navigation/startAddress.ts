import { platform } from '../../../platform/current';
import { routes } from '../../routes';
import { decodeText } from '../text/decodeText';
import { pageOpenFailed } from './pageOpenFailed';

const FIRST_TAB = '/pages/index/index';

/** They lead into the app, and would lead out of it again if they were opened from inside. */
const doors = ['pages/splash/index', 'pages/privacy-consent/index', 'pages/login/index'];

let wished: { address: string; isTab: boolean } | undefined;
/** The address has no page: a slip of the pen, or an old link. */
let isMistyped = false;

/** Reads `?open=/pages/word/detail?id=101&word=…`: all that follows `open=` is the page's own address, as it is or encoded as a whole. */
export function wishStartAddress(search: string): void {
  const given = /[?&]open=(.*)$/s.exec(search)?.[1] ?? '';
  const address = given.startsWith('/') ? given : decodeText(given);
  const route = routes.find(({ path }) => `/${path}` === address.split('?')[0]);
  isMistyped = given !== '' && !route;
  wished = route && !doors.includes(route.path) ? { address, isTab: Boolean(route.isTabBar) } : undefined;
}

export const hasStartAddress = (): boolean => wished !== undefined;

/** After consent and login: the first tab, and over it, once, the page that the learner came for. */
export async function enterApp(): Promise<void> {
  const { nav } = platform;
  await nav.relaunch(FIRST_TAB);
  if (isMistyped) platform.ui.toast({ title: '没有找到这个页面，已打开首页' });
  isMistyped = false;
  if (!wished) return;
  const { address, isTab } = wished;
  wished = undefined;
  await (isTab ? nav.switchTab(address) : nav.push(address, { animated: false })).catch(pageOpenFailed);
}
