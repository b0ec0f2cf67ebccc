import { platform } from '../../../platform/current';
import { shareImageToWechat, wechatErrorText } from '../login/wechat';
import { offerByHand } from '../poster/poster';
import { isShareCancelled, isShareUnsupported } from './share';

/** Where a picture can be sent. Only WeChat is spoken to directly: the other apps are chosen in the phone's own sheet. */
export const shareChannels = [
  { key: 'wechat', label: '微信好友', picture: '/static/share-brands/wechat.svg', tile: '#dcfce7' },
  { key: 'moments', label: '朋友圈', picture: '/static/share-brands/wechat.svg', tile: '#dcfce7' },
  { key: 'qq', label: 'QQ', picture: '/static/share-brands/tencentqq.svg', tile: '#f0f9ff' },
  { key: 'weibo', label: '微博', picture: '/static/share-brands/sinaweibo.svg', tile: '#fff1f2' },
  { key: 'xiaohongshu', label: '小红书', picture: '/static/share-brands/xiaohongshu.svg', tile: '#fff1f2' },
  { key: 'more', label: '更多', picture: '', tile: '#dcfce7' },
] as const;

export type ShareChannel = (typeof shareChannels)[number];

const pictureHints = { failed: '分享未打开，可保存图片后分享', byHand: '请长按保存图片后分享' };

/** Through the phone's own sheet; without one, the picture is shown to be saved by hand. */
export async function shareBySystem(
  picture: { imagePath: string; summary?: string; link?: string },
  hints = pictureHints,
): Promise<void> {
  try {
    if (platform.device.share) return await platform.device.share({ kind: 'image', ...picture });
  } catch (failure) {
    if (isShareCancelled(failure)) return;
    // A browser tells only when it is asked that it has no sheet for pictures.
    if (!isShareUnsupported(failure)) return platform.ui.toast({ title: hints.failed });
  }
  offerByHand(picture.imagePath, hints.byHand);
}

/** Says by itself what went wrong, as long as `isCurrent` holds. */
export async function sharePictureTo(
  { key, label }: ShareChannel,
  imagePath: string,
  isCurrent: () => boolean,
): Promise<void> {
  if (key === 'more') return shareBySystem({ imagePath });
  if (key === 'wechat' || key === 'moments') {
    // A browser has no way into WeChat, however often it is tried.
    if (!platform.native) return offerByHand(imagePath, pictureHints.byHand);
    return shareImageToWechat(platform, key, imagePath).catch((failure) => {
      const title = wechatErrorText(failure, '微信分享失败，请重试或保存图片');
      if (title && isCurrent()) platform.ui.toast({ title });
    });
  }
  const content = `请在接下来的系统分享面板中选择${label}。若未列出，可保存图片后在该应用中发送。`;
  const answer = await platform.ui
    .modal({ title: `分享到${label}`, content, confirmText: '打开分享' })
    .catch(() => null);
  if (answer?.confirm && isCurrent()) await shareBySystem({ imagePath });
}
