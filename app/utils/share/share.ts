import { platform } from '../../../platform/current';
import { failureText } from '../../../platform/failure';
import type { Platform } from '../../../platform/platform';
import { shareBaseLink } from '../../config';
import { fetchShareConfig, type ShareScene } from './shareConfig';
import { validateShareUrl } from './shareUrl';

interface ShareOutcome {
  /** "copied": the phone cannot share, the text went to the clipboard. "stale": whoever shared has left, and hears nothing more. */
  state: 'shared' | 'cancelled' | 'failed' | 'copied' | 'stale';
  link: string;
}

interface ShareOptions {
  /** Whether the sheet or page that shares is still there. */
  isCurrent?(): boolean;
}

export interface SharedContent {
  title: string;
  summary?: string;
  href?: string;
  copyToast?: string;
}

type Sharing = Pick<Platform, 'device' | 'http' | 'ui'>;

export const isShareCancelled = (failure: unknown): boolean => /cancel|取消|用户中断/i.test(failureText(failure));

export const isShareUnsupported = (failure: unknown): boolean =>
  /not\s+(?:support(?:ed)?|available|implemented)|unsupported|不支持|未实现|模块.*(?:未配置|不存在)|(?:api|function)\s+not\s+found/i.test(
    failureText(failure),
  );

const isThere = ({ isCurrent }: ShareOptions): boolean => {
  try {
    return isCurrent?.() ?? true;
  } catch {
    return false;
  }
};

interface ShareText {
  text: string;
  link: string;
  /** For the clipboard, where the phone cannot share. */
  copy: { text: string; toast: string };
}

async function shareText(
  { text, link, copy }: ShareText,
  { device, ui }: Sharing,
  options: ShareOptions,
): Promise<ShareOutcome> {
  const end = (state: ShareOutcome['state'], toast = ''): ShareOutcome => {
    if (!isThere(options)) return { state: 'stale', link };
    if (toast) ui.toast({ title: toast });
    return { state, link };
  };
  if (device.share) {
    try {
      await device.share({ kind: 'text', summary: text, link });
      return end('shared');
    } catch (failure) {
      if (isShareCancelled(failure)) return end('cancelled');
      if (!isShareUnsupported(failure)) return end('failed', '分享未完成，请重试');
    }
  }
  if (!isThere(options)) return end('stale');
  return device.setClipboard(copy.text).then(
    () => end('copied', copy.toast),
    () => end('failed', '复制失败，请重试'),
  );
}

/** Shares the app, with the words and the link that the server has for the scene. */
export async function shareAppLink(
  scene: ShareScene,
  base = shareBaseLink,
  phone: Sharing = platform,
  options: ShareOptions = {},
): Promise<ShareOutcome> {
  if (!isThere(options)) return { state: 'stale', link: '' };
  const { title, description, link } = await fetchShareConfig(scene, base, phone.http);
  if (!isThere(options)) return { state: 'stale', link };
  const text = [title, description, link].join('\n');
  return shareText({ text, link, copy: { text: link, toast: '分享链接已复制' } }, phone, options);
}

/** Shares a text of the caller's, without asking the server. */
export async function shareCustomContent(
  { title, summary = '', href, copyToast = '' }: SharedContent,
  phone: Sharing = platform,
  options: ShareOptions = {},
): Promise<ShareOutcome> {
  if (!isThere(options)) return { state: 'stale', link: '' };
  const link = validateShareUrl(href) || shareBaseLink;
  const text = [...new Set([title.trim(), summary.trim(), link])].filter(Boolean).join('\n');
  return shareText({ text, link, copy: { text, toast: copyToast.trim() || '分享内容已复制' } }, phone, options);
}
