/*
 * Reduces the selected frame, the worn one and the balance to a single button state. The checks
 * run in order and the first match wins, so a frame that is worn or owned is offered without
 * regard to its price or status.
 */
import type { WornFrame } from '../../../../contract/avatarFrame';
import { type AvatarFrame, avatarFrameKey } from '../../../utils/avatarFrame/frameCatalog';

export interface AvatarFrameAction {
  kind: 'none' | 'current' | 'equip' | 'unavailable' | 'insufficient' | 'redeem';
  label: string;
  disabled: boolean;
}

/** What the main button offers for the selected frame. */
export function frameAction(frame: AvatarFrame | undefined, current: WornFrame, balance: number): AvatarFrameAction {
  if (!frame) return { kind: 'none', label: '选择一个头像框', disabled: true };
  if (frame.key === avatarFrameKey(current)) return { kind: 'current', label: '正在使用', disabled: true };
  if (frame.owned) return { kind: 'equip', label: '立即佩戴', disabled: false };
  if (frame.status !== 1 || frame.points === 0) return { kind: 'unavailable', label: '暂不可兑换', disabled: true };
  // A balance equal to the price is enough: 30 points buy a frame of 30.
  if (balance < frame.points) return { kind: 'insufficient', label: '积分不足', disabled: true };
  return { kind: 'redeem', label: `${frame.points} 积分兑换`, disabled: false };
}
