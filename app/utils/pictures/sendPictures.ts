import type { UploadedFile } from '../../../contract/upload';
import { platform } from '../../../platform/current';
import { apiUpload } from '../../api/request/request';
import { freeWithPage } from '../chosenFiles';
import { haptics } from '../haptics';
import { recordOf, wordIn } from '../records/fields';

const underway = new Set<Promise<unknown>>();

/** Whoever leaves a post that is on its way still sends its pictures. */
async function uploadsEnded(): Promise<void> {
  while (underway.size > 0) await Promise.allSettled(underway);
}

/** Of photos that the phone may still prepare. */
const choices = new Set<Promise<unknown>>();

/** Whoever sends a page waits until the photos that were chosen for it are there. */
export async function picturesChosen(): Promise<void> {
  if (choices.size === 0) return;
  platform.ui.showLoading({ title: '处理图片…', mask: true });
  while (choices.size > 0) await Promise.all(choices);
  platform.ui.hideLoading();
}

/**
 * The paths of at most `count` pictures from album or camera, which are good as long as the page. Names those that cannot be read. Rejects as the
 * phone's picker does.
 */
export async function pickPictures(count: number): Promise<string[]> {
  const freeLater = freeWithPage(platform, uploadsEnded);
  const choice = platform.files.chooseImages({ count });
  // The page takes what was chosen before the next task begins.
  const taken = Promise.allSettled([choice]).then(() => new Promise((resolve) => setTimeout(resolve)));
  choices.add(taken);
  void taken.then(() => choices.delete(taken));
  const { paths, unreadable = [] } = await choice;
  freeLater(paths);
  if (unreadable.length > 0) platform.ui.toast({ title: `${unreadable.join('、')} 无法读取，请换一张图片` });
  return paths.slice(0, count);
}

/** As `pickPictures`; none when the learner leaves the picker, or may not open it. */
export const choosePictures = (count: number): Promise<string[]> => pickPictures(count).catch(() => []);

/** Those of a post with the ones that are chosen now, `most` in all. */
export async function addPictures(post: { images: string[] }, most: number): Promise<void> {
  haptics.light();
  const room = most - post.images.length;
  if (room <= 0) return platform.ui.toast({ title: `最多 ${most} 张图片` });
  const added = await choosePictures(room);
  post.images = [...post.images, ...added].slice(0, most);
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
    const upload = async () => {
      for (const image of missing)
        uploaded.set(image, wordIn(recordOf<UploadedFile>(await apiUpload('/common/upload', image)), 'fullurl', 'url'));
    };
    const uploading = upload();
    underway.add(uploading);
    try {
      await uploading;
    } finally {
      underway.delete(uploading);
      platform.ui.hideLoading();
    }
  }
  return images.flatMap((image) => uploaded.get(image) || []);
}
