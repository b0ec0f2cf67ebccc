import type { PictureSize } from '../../../../platform/view/naturalSize';
import type { SourceFigureCheck, SourceFigureImage } from './sourceFigureContract';

/** How far the pictures of one check have come, by their identities. */
interface SourceFigureLoadState {
  identity: string;
  pending: string[];
  loaded: string[];
  error: string;
  /** The last event belonged to another load and changed nothing. */
  stale: boolean;
}

/** What the component tells its page. */
export interface SourceFigureReadyEvent {
  ready: boolean;
  identity: string;
  status: SourceFigureCheck['status'] | 'preview_ready' | 'execution_ready' | 'unloaded';
  executionAllowed: boolean;
}

export interface SourceFigureErrorEvent {
  code: string;
  identity: string;
}

export const imagesOf = ({ blocks }: SourceFigureCheck): SourceFigureImage[] =>
  blocks.filter((block) => block.kind === 'source_image');

export const beginSourceFigureLoad = (check: SourceFigureCheck): SourceFigureLoadState => ({
  identity: check.identity,
  pending: imagesOf(check).map(({ identity }) => identity),
  loaded: [],
  error: '',
  stale: false,
});

/** One picture has loaded at `size`, or without one has failed. A picture of another size is another picture. The first failure stays. */
export function trackSourceFigureLoad(
  state: SourceFigureLoadState,
  check: SourceFigureCheck,
  image: SourceFigureImage,
  size: PictureSize | null,
): SourceFigureLoadState {
  const isOfCheck =
    check.status === 'valid' && state.identity === check.identity && image.contractIdentity === check.identity;
  if (!isOfCheck || !state.pending.includes(image.identity)) return { ...state, stale: true };

  const next = { ...state, stale: false };
  if (state.error) return next;
  if (!size) return { ...next, error: 'exam_source_figure_load_failed' };
  if (size.width !== image.width || size.height !== image.height) {
    return { ...next, error: 'exam_source_figure_natural_size_mismatch' };
  }
  return { ...next, loaded: [...new Set([...state.loaded, image.identity])] };
}

export const isSourceFigureLoadComplete = (check: SourceFigureCheck, state: SourceFigureLoadState): boolean =>
  check.status === 'valid' &&
  check.identity === state.identity &&
  !state.error &&
  state.pending.every((identity) => state.loaded.includes(identity));
