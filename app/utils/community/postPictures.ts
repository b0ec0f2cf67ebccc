import { MAX_POST_PICTURES } from '../../../contract/community';
import { platform } from '../../../platform/current';
import { haptics } from '../haptics';
import { choosePictures } from '../pictures/sendPictures';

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
