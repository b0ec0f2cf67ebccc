import { platform } from '../../../platform/current';
import { haptics } from '../haptics';
import { showPictures } from '../pictures/showPictures';

export type SaveStage = 'download' | 'download-response' | 'album';

type SaveOutcome = { saved: true } | { saved: false; stage: SaveStage; failure: unknown };

export function previewQr(url: string): void {
  haptics.light();
  showPictures([url]);
}

/** A browser has no album: there the picture is shown large, for its own menu. */
export function offerLongPress(url: string, hint: string): void {
  showPictures([url]);
  platform.ui.toast({ title: hint });
}

/** Puts the picture into the phone's album and says so. What to say of a failure is the caller's. */
export async function saveQrToAlbum(url: string): Promise<SaveOutcome> {
  let stage: SaveStage = 'download';
  platform.ui.showLoading({ title: '保存中…', mask: true });
  try {
    const { statusCode, tempFilePath } = await platform.http.download({ url }).result;
    stage = 'download-response';
    if (statusCode !== 200 || !tempFilePath) throw new Error('qr_download_failed');
    stage = 'album';
    if (!platform.files.saveToAlbum) throw new Error('album_unavailable');
    await platform.files.saveToAlbum(tempFilePath);
    platform.ui.toast({ title: '二维码已保存', icon: 'success' });
    return { saved: true };
  } catch (failure) {
    return { saved: false, stage, failure };
  } finally {
    platform.ui.hideLoading();
  }
}
