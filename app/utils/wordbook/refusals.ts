import { failureFields } from '../../api/request/failure';
import { recordOf, wordIn } from '../records/fields';

/** The request layer has begun the new login already, and the page has nothing to add. */
export const isLoggedOut = (failure: unknown): boolean =>
  [failureFields(failure).statusCode, failureFields(failure).code].some((status) => Number(status) === 401);

/** A code in the page's own words, or the server's sentence as it came; empty for anything else. */
export function refusalText(failure: unknown, texts: Readonly<Record<string, string>>): string {
  const error = failureFields(failure);
  const code = wordIn(error, 'msg') || wordIn(recordOf(error.data), 'msg') || wordIn(error, 'message');
  if (Object.hasOwn(texts, code)) return texts[code]!;
  return /[\u4e00-\u9fa5]/.test(code) ? code : '';
}
