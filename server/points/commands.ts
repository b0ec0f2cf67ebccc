import { randomUUID } from 'node:crypto';
import { learnersNamed } from '../accounts/learnersNamed';
import type { Commands } from '../command';
import { inTransaction } from '../database/database';

/** More is a slip of the finger: the dearest thing costs far less. */
const MAX_GRANT = 100_000;

export function readGrant(word = ''): number {
  const points = /^\d+$/.test(word) ? Number(word) : 0;
  if (points < 1 || points > MAX_GRANT) throw new Error(`"${word}" is no number of points from 1 to ${MAX_GRANT}.`);
  return points;
}

export const pointsCommands: Commands = {
  'points grant': {
    words: '<id | mobile number | all> <points> [remark]',
    does: 'credits points',
    run(house, whom, points, ...remark) {
      const booking = {
        bizType: whom === 'all' ? 'batch_campaign_reward' : 'admin_manual_recharge',
        cause: randomUUID(),
        change: readGrant(points),
        remark: remark.join(' ').trim(),
      } as const;
      const learners = learnersNamed(house, whom);
      inTransaction(house.db, () => learners.forEach((id) => house.points.book(id, booking)));
      console.log(`Credited to ${learners.length}.`);
    },
  },
};
