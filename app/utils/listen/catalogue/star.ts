import type { ApiEnvelope } from '../../../../contract/envelope';
import type { StarAnswer } from '../../../../contract/listeningAnswers';
import { platform } from '../../../../platform/current';
import { flipTo } from '../../../api/request/flipTo';
import { haptics } from '../../haptics';
import { recordOf } from '../../records/fields';

interface StarToggle {
  isStarred: boolean;
  show(isStarred: boolean): void;
  send(): Promise<ApiEnvelope>;
  /** Where the answer may hold the new state, in this order. */
  fields?: readonly (keyof StarAnswer)[];
  toastMs?: number;
  /** Empty where the request layer's own toast is to stay. */
  failureText?: string;
}

/** The star flips at once; the server has the last word, and a refusal puts it back. */
export async function toggleStar(toggle: StarToggle): Promise<void> {
  const {
    isStarred,
    show,
    send,
    fields = ['collected'],
    toastMs: durationMs = 1000,
    failureText = '操作失败',
  } = toggle;
  haptics.light();
  show(!isStarred);
  try {
    const answer = recordOf<StarAnswer>((await flipTo<StarAnswer>(!isStarred, send, ...fields)).data);
    const state = fields.map((field) => answer[field]).find((value) => typeof value === 'boolean') ?? !isStarred;
    show(state);
    platform.ui.toast({ title: state ? '已收藏' : '已取消收藏', durationMs });
  } catch (error) {
    console.error('[listen] toggleCollect 失败', error);
    show(isStarred);
    if (failureText) platform.ui.toast({ title: failureText, durationMs });
  }
}
