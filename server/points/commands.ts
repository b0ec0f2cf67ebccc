import { randomUUID } from 'node:crypto';
import { learnersNamed, namesOf } from '../accounts/learnersNamed';
import { type Commands, printRecord } from '../command';
import { inTransaction } from '../database/database';
import { grants } from './points';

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
      printRecord(`Credited ${booking.change} points to ${namesOf(house, learners)}.`);
    },
  },
  'points take': {
    words: '<id | mobile number | all> <points>',
    does: 'takes back the latest credit of so many points, as far as they are not spent; with "all" one that went to all',
    run(house, whom, points) {
      const granted = readGrant(points);
      const kinds = whom === 'all' ? (['batch_campaign_reward'] as const) : grants;
      const named = learnersNamed(house, whom);
      const taken = inTransaction(house.db, () =>
        named.flatMap((id) => {
          const change = house.points.takeBack(id, kinds, granted);
          return change === undefined ? [] : { id, change };
        }),
      );
      if (taken.length === 0)
        throw new Error(`${namesOf(house, named)} got no ${granted} points that could be taken back.`);
      const sum = taken.reduce((total, { change }) => total + change, 0);
      const rest = granted * taken.length - sum;
      const from = namesOf(
        house,
        taken.map(({ id }) => id),
      );
      printRecord(`Taken back: ${sum} points from ${from}.${rest > 0 ? ` The other ${rest} are spent.` : ''}`);
    },
  },
};
