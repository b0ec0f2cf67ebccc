import { forMany } from '../database/forMany';
import type { House } from '../house';

/** The account whose id or mobile number an operator has typed. */
export function learnerNamed({ accounts }: House, typed = ''): number {
  const id = accounts.idOfMobile(typed) ?? accounts.idOf(typed);
  if (!id) throw new Error(`There is no account with the id or number "${typed}".`);
  return id;
}

/** Such as `小林 (12)`: an operator who took one id for another shall see it. */
export const nameAndId = ({ accounts }: House, id: number): string => `${accounts.userInfo(id).nickname} (${id})`;

/** The same for a text about many, who are only counted. */
export const namesOf = (house: House, ids: readonly number[]): string =>
  ids.length === 1 ? nameAndId(house, ids[0]!) : `${ids.length} learners`;

/** As `learnerNamed`; "all" is everybody but the samples. */
export function learnersNamed(house: House, whom = ''): number[] {
  if (whom !== 'all') return [learnerNamed(house, whom)];
  return house.db
    .prepare<[], number>('SELECT id FROM user WHERE id NOT IN (SELECT user_id FROM sample_learner)')
    .pluck()
    .all();
}

/** `forMany` learners, without those whose accounts are deleted meanwhile. */
export function forLearners(
  { db, accounts }: House,
  ids: readonly number[],
  change: (id: number) => void,
): Promise<void> {
  return forMany(db, ids, (id) => {
    if (accounts.idOf(String(id))) change(id);
  });
}
