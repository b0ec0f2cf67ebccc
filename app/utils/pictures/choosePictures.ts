import { platform } from '../../../platform/current';

/** The paths of at most `count` pictures from album or camera; none when the learner leaves the picker, or may not open it. */
export async function choosePictures(count: number): Promise<string[]> {
  const { paths } = await platform.files.chooseImages({ count }).catch(() => ({ paths: [] }));
  return paths.slice(0, count);
}
