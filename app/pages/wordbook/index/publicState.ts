import type { ApiEnvelope } from '../../../../contract/envelope';
import type { VisibilityAnswer } from '../../../../contract/vocabulary/workbook';
import { recordOf } from '../../../utils/records/fields';

/** 1: others see the wordbook and may use it. `null`: the server has not said. */
export type PublicState = 0 | 1 | null;

const states: ReadonlyMap<unknown, 0 | 1> = new Map<unknown, 0 | 1>([
  [0, 0],
  ['0', 0],
  [1, 1],
  ['1', 1],
]);

export const normalizePublicFlag = (value: unknown): PublicState => states.get(value) ?? null;

export function publicStateLabel(state: PublicState): string {
  if (state === null) return '状态未知';
  return state === 1 ? '公开' : '私密';
}

export function publicStateHint(state: PublicState): string {
  if (state === null) return '暂未获取公开状态，请刷新重试';
  return state === 1 ? '其他用户可查看和使用' : '仅自己可查看和使用';
}

/** A save that the server did not apply in full has failed. */
export function requirePublicStateSaved(answer: ApiEnvelope, workbookId: number | string, state: 0 | 1): 0 | 1 {
  const data = recordOf<VisibilityAnswer>(answer.data);
  const isSaved =
    Number(answer.code) === 1 &&
    String(data.workbook_id) === String(workbookId) &&
    normalizePublicFlag(data.is_public) === state &&
    normalizePublicFlag(data.allow_collect) === state;
  if (!isSaved) throw new Error('公开状态保存结果无效');
  return state;
}
