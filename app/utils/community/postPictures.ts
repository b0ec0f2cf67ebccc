import { MAX_POST_PICTURES } from '../../../contract/community';
import { platform } from '../../../platform/current';
import { apiUpload } from '../../api/request/request';
import { haptics } from '../haptics';
import { choosePictures } from '../pictures/choosePictures';
import { wordIn } from '../records/fields';

/** Answers the pictures of a post with those that were chosen now. */
export async function withChosenPictures(images: readonly string[]): Promise<string[]> {
  haptics.light();
  const count = MAX_POST_PICTURES - images.length;
  if (count <= 0) {
    platform.ui.toast({ title: `最多 ${MAX_POST_PICTURES} 张图片` });
    return [...images];
  }
  return [...images, ...(await choosePictures(count))];
}

/**
 * The addresses of the pictures, in their order. Those that `uploaded` lacks are uploaded one after the other, and noted there: a post that
 * is sent again after a lost answer must be the very same, or the server takes it for a second one.
 */
export async function uploadPictures(images: readonly string[], uploaded: Map<string, string>): Promise<string[]> {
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
