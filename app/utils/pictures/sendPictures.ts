import { platform } from '../../../platform/current';
import { apiUpload } from '../../api/request/request';
import { wordIn } from '../records/fields';

/** The paths of at most `count` pictures from album or camera; none when the learner leaves the picker, or may not open it. */
export async function choosePictures(count: number): Promise<string[]> {
  const { paths } = await platform.files.chooseImages({ count }).catch(() => ({ paths: [] }));
  return paths.slice(0, count);
}

/**
 * The addresses of the pictures, in their order. Those that `uploaded` lacks are uploaded one after the other, and noted there: a post that
 * is sent again after a lost answer must be the very same, or the server takes it for a second one.
 */
export async function uploadPictures(
  images: readonly string[],
  uploaded = new Map<string, string>(),
): Promise<string[]> {
  const missing = images.filter((image) => !uploaded.get(image));
  if (missing.length > 0) {
    platform.ui.showLoading({ title: '上传图片…', mask: true });
    try {
      for (const image of missing)
        uploaded.set(image, wordIn(await apiUpload('/common/upload', image), 'fullurl', 'url'));
    } finally {
      platform.ui.hideLoading();
    }
  }
  return images.flatMap((image) => uploaded.get(image) || []);
}
