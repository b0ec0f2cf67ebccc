import type { Platform } from '../../platform/platform';
import type { DelayedSteps } from '../mixins/delayedStepsMixin';

/**
 * Files that a learner chooses take the phone's memory until somebody removes them. Called before the choice, this answers with what takes their
 * paths: they go with the page that is on top now, once `isFree`.
 */
export function freeWithPage(
  { nav, files }: Pick<Platform, 'nav' | 'files'>,
  isFree: () => Promise<unknown> = () => Promise.resolve(),
): (paths: readonly string[]) => void {
  const page = nav.pages().at(-1)?.state as Partial<DelayedSteps> | undefined;
  return (paths) =>
    page?.atEnd?.(async () => {
      await isFree();
      for (const path of paths) files.remove(path).catch(() => {});
    });
}
