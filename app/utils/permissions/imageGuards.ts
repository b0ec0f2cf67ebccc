/*
 * Replaces a platform's picture functions with ones that first require privacy consent and an
 * accepted purpose dialog. Choosing also settles on one source, by action sheet if several are
 * possible. Stepping back at any stage rejects with a cancellation, and a refusal by the phone
 * brings up the dialog about settings before the failure is passed on.
 */
import { PlatformFailure, failureText } from '../../../platform/failure';
import type { PhotoSource, Platform } from '../../../platform/platform';
import { ensurePrivacyConsent } from '../privacyConsent';
import { type PermissionPurposeKind, showPermissionDeniedDialog, showPermissionPurposeDialog } from './purposeDialogs';

/** Says "cancel", as the phone's own cancellations do: callers stay silent then. */
class PurposeCancelledError extends PlatformFailure {
  readonly cancelled = true;

  constructor(operation: string) {
    super(`${operation}:fail cancel permission purpose`);
  }
}

const sourceNames = { camera: '拍照', album: '从相册选择' } as const satisfies Record<PhotoSource, string>;

/**
 * Guarding a platform twice would wrap the wrappers and show each purpose twice.
 */
const guarded = new WeakSet<Platform>();

/** From here on no picture is chosen or saved before consent is given and its purpose was agreed to. */
export function installImagePermissionGuards(platform: Platform): void {
  if (guarded.has(platform)) return;
  guarded.add(platform);
  const { files } = platform;
  // Taken before the replacement below; the new functions would otherwise call themselves.
  const { chooseImages, saveToAlbum } = files;

  files.chooseImages = async (options = {}) => {
    const source = (await ensurePrivacyConsent(platform)) && (await choosePhotoSource(platform, options.sourceType));
    if (!source) throw new PurposeCancelledError('chooseImage');
    return guard(platform, 'chooseImage', source, () => chooseImages({ ...options, sourceType: [source] }));
  };

  // A platform that can't save stays without the function, so callers can still test for it.
  if (saveToAlbum) {
    files.saveToAlbum = async (...picture) => {
      if (!(await ensurePrivacyConsent(platform))) throw new PurposeCancelledError('saveImageToPhotosAlbum');
      return guard(platform, 'saveImageToPhotosAlbum', 'saveAlbum', () => saveToAlbum(...picture));
    };
  }
}

async function guard<Result>(
  platform: Platform,
  operation: string,
  purpose: PermissionPurposeKind,
  act: () => Promise<Result>,
): Promise<Result> {
  if (!(await showPermissionPurposeDialog(purpose, platform))) throw new PurposeCancelledError(operation);
  try {
    return await act();
  } catch (failure) {
    const text = failureText(failure);
    // "cancel" wins: "saveImage:fail cancel authorize" matches the first pattern but brings no
    // dialog.
    const isRefused = /permission|authorize|auth den(y|ied)|权限|授权拒绝/i.test(text) && !/cancel/i.test(text);
    // Not awaited, so the caller gets the failure while the dialog is still open.
    if (isRefused) void showPermissionDeniedDialog(platform);
    throw failure;
  }
}

async function choosePhotoSource(
  platform: Platform,
  wanted: readonly PhotoSource[] = ['album', 'camera'],
): Promise<PhotoSource | null> {
  const sources = [...new Set(wanted)].filter((source) => Object.hasOwn(sourceNames, source));
  // One source needs no sheet; an empty list gives null, which ends as a cancellation.
  if (sources.length < 2) return sources[0] ?? null;
  try {
    const { tapIndex } = await platform.ui.actionSheet({ items: sources.map((source) => sourceNames[source]) });
    return sources[tapIndex] ?? null;
  } catch {
    return null;
  }
}
