/*
 * Explains why a permission is needed before the phone asks, and points to the settings after a
 * refusal. Showing a purpose requires privacy consent first. An accepted microphone purpose is
 * remembered per platform until consent is missing or changes version, the permission is no longer
 * granted, or a refusal is reported.
 */
import { platform as currentPlatform } from '../../../platform/current';
import type { Platform } from '../../../platform/platform';
import { ensurePrivacyConsent, hasPrivacyConsent, privacyConsentVersion } from '../privacyConsent';

const permissionPurposeTexts = {
  microphone: {
    title: '麦克风使用说明',
    content: '用于您主动进行跟读练习时录制声音并在本机回放，不会因开启麦克风权限自动上传录音。拒绝不影响其他学习功能。',
  },
  pronunciationMicrophone: {
    title: '发音录音使用说明',
    content:
      '用于录制您的词条发音；您主动开始录音并完成后，录音将自动上传并公开分享，后台可取消展现。取消录音或离开页面不会上传未完成录音。拒绝不影响其他学习功能。',
  },
  camera: {
    title: '相机使用说明',
    content: '用于您主动拍摄头像、笔记、社区、评价或客服图片；仅处理您确认选择的图片。拒绝不影响其他学习功能。',
  },
  album: {
    title: '相册选择说明',
    content: '用于您主动从相册选择头像、笔记、社区、评价或客服图片；仅处理您选择的图片。拒绝不影响其他学习功能。',
  },
  saveAlbum: {
    title: '保存到相册说明',
    content: '用于将您主动保存的学习分享图片或二维码写入相册，不为此读取相册中的其他照片。拒绝不影响其他学习功能。',
  },
} as const satisfies Record<string, { title: string; content: string }>;

export type PermissionPurposeKind = keyof typeof permissionPurposeTexts;

/** The consent version under which the "microphone" purpose was last accepted. Every other kind is asked each time. */
const acceptedMicrophone = new WeakMap<Platform, string>();

/** Says why, before the phone asks. `true` when the caller may go on. */
export async function showPermissionPurposeDialog(
  kind: PermissionPurposeKind,
  platform: Platform = currentPlatform,
): Promise<boolean> {
  // Has to run before consent is asked for again: once it is renewed, the gap could no longer be
  // seen and the old acceptance would still count.
  if (!hasPrivacyConsent(platform.storage)) acceptedMicrophone.delete(platform);
  if (!(await ensurePrivacyConsent(platform))) return false;

  if (kind === 'microphone') {
    if (isMicrophoneUndecided(platform)) acceptedMicrophone.delete(platform);
    // An acceptance given under another consent version doesn't match, so the dialog returns.
    if (acceptedMicrophone.get(platform) === privacyConsentVersion) return true;
  }
  try {
    const { confirm } = await platform.ui.modal({
      ...permissionPurposeTexts[kind],
      confirmText: '继续',
      cancelText: '暂不使用',
    });
    // Consent is checked again because it may have been withdrawn while the dialog was open.
    const accepted = confirm && hasPrivacyConsent(platform.storage);
    if (accepted && kind === 'microphone') acceptedMicrophone.set(platform, privacyConsentVersion);
    return accepted;
  } catch {
    return false;
  }
}

/**
 * A device that can't report the permission counts as decided, so the remembered acceptance holds;
 * a failing report counts as undecided.
 */
function isMicrophoneUndecided({ device }: Platform): boolean {
  try {
    return device.microphonePermission !== undefined && device.microphonePermission() !== 'granted';
  } catch {
    return true;
  }
}

/** The phone has refused: says where that can be changed. */
export async function showPermissionDeniedDialog(platform: Platform = currentPlatform): Promise<void> {
  // The next microphone request explains itself again.
  acceptedMicrophone.delete(platform);
  const { openAppSettings } = platform.device;
  try {
    const { confirm } = await platform.ui.modal({
      title: '权限未开启',
      content: '您可以稍后在系统设置中为Varnelo开启对应权限，其他功能仍可继续使用。',
      confirmText: openAppSettings ? '前往设置' : '知道了',
      showCancel: Boolean(openAppSettings),
    });
    // Without a settings call the only button merely closes the notice.
    if (confirm) await openAppSettings?.();
  } catch {
    // There is nothing more to say.
  }
}
