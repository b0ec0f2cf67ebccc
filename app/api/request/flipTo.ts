import type { ApiEnvelope } from '../../../contract/envelope';
import { isGiven, type NameIn, recordOf } from '../../utils/records/fields';

/**
 * Sets a heart or star, whose state stands in one of the answer's fields. The server only flips: where it then says the opposite of what the
 * learner wanted, an earlier answer was lost or another phone was quicker, and it is flipped once more.
 */
export async function flipTo<Answer>(
  wanted: boolean,
  flip: () => Promise<ApiEnvelope>,
  ...fields: NameIn<Answer>[]
): Promise<ApiEnvelope> {
  const answer = await flip();
  const state = fields.map((field) => recordOf<Answer>(answer.data)[field]).find(isGiven);
  return isGiven(state) && Boolean(state) !== wanted ? flip() : answer;
}
