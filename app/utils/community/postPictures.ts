import { MAX_POST_PICTURES } from '../../../contract/community';
import { platform } from '../../../platform/current';
import { apiUpload } from '../../api/request/request';
import { haptics } from '../haptics';
import { wordIn } from '../records/fields';

/** Answers the pictures of a post with those that were chosen now. */
export async function withChosenPictures(images: readonly string[]): Promise<string[]> {
  haptics.light();
  const count = MAX_POST_PICTURES - images.length;
  if (count <= 0) {
    platform.ui.toast({ title: `最多 ${MAX_POST_PICTURES} 张图片` });
    return [...images];
  }
  const { paths } = await platform.files.chooseImages({ count }).catch(() => ({ paths: [] }));
  return [...images, ...paths.slice(0, count)];
}

/** The addresses of the pictures, in their order. All but those that the server has already are uploaded, one after the other. */
export async function uploadPictures(images: readonly string[], onServer: readonly string[] = []): Promise<string[]> {
  if (images.every((image) => onServer.includes(image))) return [...images];
  platform.ui.showLoading({ title: '上传图片…', mask: true });
  try {
    const urls: string[] = [];
    for (const image of images) {
      urls.push(onServer.includes(image) ? image : wordIn(await apiUpload('/common/upload', image), 'fullurl', 'url'));
    }
    return urls.filter(Boolean);
  } finally {
    platform.ui.hideLoading();
  }
}
