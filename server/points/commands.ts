/*
 * Turns the operator's two commands into ledger entries, one learner at a time. Both read the
 * amount, resolve whom it is for and collect the ids for which the ledger did something. The
 * printed record is built from those ids, and a command that changed nobody throws instead.
 */
import { randomUUID } from 'node:crypto';
import { forLearners, learnersNamed, namesOf } from '../accounts/learnersNamed';
import { businessDay } from '../clock';
import { type Commands, printRecord } from '../command';

/** More is a slip of the finger: the dearest thing costs far less. */
const MAX_GRANT = 100_000;

export function readGrant(word = ''): number {
  // Digits only: `-5`, `2.5` and `1e3` become 0 and fail the range check below, as a missing word
  // does.
  const points = /^\d+$/.test(word) ? Number(word) : 0;
  if (points < 1 || points > MAX_GRANT) throw new Error(`"${word}" is no number of points from 1 to ${MAX_GRANT}.`);
  return points;
}

export const pointsCommands: Commands = {
  'points grant': {
    words: '<id | mobile number | all> <points> [remark]',
    does: 'credits points; should a credit to all break off, the same command goes on with it on that day',
    async run(house, whom, points, ...words) {
      const change = readGrant(points);
      const remark = words.join(' ').trim();
      // A gift to all has the same cause all day, so a repeat skips whoever has it. Any other
      // credit gets a fresh cause and can be repeated at will.
      const booking =
        whom === 'all'
          ? ({ bizType: 'batch_campaign_reward', cause: `${businessDay(house.clock)} ${change} ${remark}` } as const)
          : ({ bizType: 'admin_manual_recharge', cause: randomUUID() } as const);
      const credited: number[] = [];
      await forLearners(house, learnersNamed(house, whom), (id) => {
        if (house.points.book(id, { ...booking, change, remark })) credited.push(id);
      });
      if (credited.length === 0)
        throw new Error('These points were credited to all today. With another remark, they are credited once more.');
      printRecord(`Credited ${change} points to ${namesOf(house, credited)}.`);
    },
  },
  'points take': {
    words: '<id | mobile number | all> <points>',
    does: 'takes back the latest credit of so many points, as far as they are not spent; with "all" one that went to all',
    async run(house, whom, points) {
      const granted = readGrant(points);
      const named = learnersNamed(house, whom);
      // One cause for everybody, so that nobody loses a different gift of the same size.
      // `undefined` leaves the choice of grant to the ledger, learner by learner.
      const gift = whom === 'all' ? (house.points.latestGift(granted) ?? '') : undefined;
      const from: number[] = [];
      let sum = 0;
      await forLearners(house, named, (id) => {
        const taken = house.points.takeBack(id, granted, gift);
        if (taken === undefined) return;
        from.push(id);
        sum += taken;
      });
      if (from.length === 0)
        throw new Error(`${namesOf(house, named)} got no ${granted} points that could be taken back.`);
      const rest = granted * from.length - sum;
      printRecord(
        `Taken back: ${sum} points from ${namesOf(house, from)}.${rest > 0 ? ` The other ${rest} are spent.` : ''}`,
      );
    },
  },
};
