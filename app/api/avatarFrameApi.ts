/*
 * Reads the catalogue of avatar frames, redeems a frame and equips one, with each request sent
 * silently.
 */
import type { AvatarFrameSelection } from '../../contract/avatarFrame';
import { apiGet, apiPost } from './request/request';

const silent = { silent: true } as const;

/** Their pages say themselves what went wrong. */
export const avatarFrameApi = {
  getAvatarFrameCatalog: () => apiGet('/avatar_frame/catalog', {}, silent),
  redeemAvatarFrame: (frame_id: number, expected_points: number) =>
    apiPost('/avatar_frame/redeem', { frame_id, expected_points }, silent),
  // `id` falls back to 0 for a source that is given without one.
  equipAvatarFrame: (source: AvatarFrameSelection['source'], id = 0) =>
    apiPost('/avatar_frame/equip', { source, id }, silent),
};
