import type { ApiEnvelope } from '../../../contract/envelope';
import { isRecord } from '../records/fields';

/** Questions that come from an error book are collected there, all others among the favourites. */
export const collectDomainOf = (from: string): 'wrong_book' | 'practice_favorite' =>
  from === 'error-stats' || from === 'kaoyan-errors' ? 'wrong_book' : 'practice_favorite';

/** The data of an answer that says what was asked for; a server that answers otherwise has not done it. */
export function requireFavoriteState(
  answer: ApiEnvelope,
  expected: 0 | 1,
  errorCode: 'favorite_add_unconfirmed' | 'favorite_remove_unconfirmed',
): Record<string, unknown> {
  const { data } = answer;
  if (!isRecord(data) || Number(data['is_favorited']) !== expected) throw new Error(errorCode);
  return data;
}
