/*
 * Commands by which an operator finds, locks, resets, restores and deletes accounts. Each entry
 * holds its usage texts beside a `run`, which gets the house and the typed words, leaves the work
 * to a domain of the house and prints what came of it. What cannot be done is thrown as an error,
 * so a line that reports a change comes only after the change.
 */
import { type Commands, printRecord, timeText } from '../command';
import type { House } from '../house';
import { learnerNamed, nameAndId } from './learnersNamed';
import type { Face } from './takenAway';

export const accountCommands: Commands = {
  'account find': {
    words: '<nickname>',
    does: 'learners whose nickname holds this text, with their ids',
    run({ accounts }, ...words) {
      // The words are joined again by one blank, so a nickname with a blank in it can be searched
      // without quotes.
      const found = accounts.named(words.join(' '));
      for (const { id, nickname, mobile, locked, avatar } of found) {
        printRecord(`${id}  ${nickname}  ${mobile ?? 'no number'}${locked ? '  (locked)' : ''}  ${avatar}`);
      }
      if (found.length === 0) console.log('Nobody is called so.');
    },
  },
  'account lock': {
    words: '<id | mobile number>',
    does: 'signs an account out and keeps it out',
    run: (house, whom) => setLocked(house, whom, true),
  },
  'account unlock': {
    words: '<id | mobile number>',
    does: 'lets it in again',
    run: (house, whom) => setLocked(house, whom, false),
  },
  'account reset': {
    words: '<id | mobile number> <nickname | avatar>',
    does: 'takes away a name or picture that others should not have to see',
    run(house, whom, what) {
      // Both words are checked before anything changes: a misspelt part leaves the account as it
      // was.
      const [learner, part] = [learnerNamed(house, whom), faceNamed(what)];
      // Read before the reset, which replaces the nickname; afterwards the old one could no longer
      // be named in the printed line.
      const before = nameAndId(house, learner);
      house.accounts.reset(learner, part);
      const now = part === 'nickname' ? `, who is now ${nameAndId(house, learner)}` : '';
      printRecord(`Taken away: the ${part} of ${before}${now}. To give it back: account restore ${learner} ${part}`);
    },
  },
  'account restore': {
    words: '<id | mobile number> <nickname | avatar>',
    does: 'gives back what was taken away so, unless the learner has chosen another since',
    run(house, whom, what) {
      const [learner, part] = [learnerNamed(house, whom), faceNamed(what)];
      // Throws if the learner has chosen another since, so nothing is then reported as given back.
      house.accounts.giveBack(learner, part);
      printRecord(`Given back: the ${part} of ${nameAndId(house, learner)}.`);
    },
  },
  'account deletions': {
    does: 'who has asked to be deleted, oldest first, and what stands in the way',
    run({ feedback, accounts, accountDeletions, points }) {
      const requests = feedback.deletionRequests();
      for (const { id, user_id: userId, nickname, answered, createtime } of requests) {
        // The balance is shown even at 0, as in `0 points; a parcel is under way`. Only the holds
        // behind it make `remove` refuse.
        const open = [`${points.balance(userId)} points`, ...accountDeletions.holds(userId)].join('; ');
        const who = `${nickname} (${userId})  ${accounts.mobileOf(userId) ?? 'no number'}`;
        printRecord(`${id}  ${timeText(createtime)}${answered ? '  (answered)' : ''}  ${who}  ${open}`);
      }
      if (requests.length === 0) console.log('Nobody has asked.');
    },
  },
  'account keep': {
    words: '<request>',
    does: 'closes a request for deletion, since the learner has changed their mind',
    run(house, request) {
      const learner = house.feedback.closeDeletion(Number(request));
      printRecord(`Closed, and the learner is told: ${nameAndId(house, learner)}.`);
    },
  },
  'account delete': {
    words: '<request | mobile number> <id>',
    does: 'deletes an account with all its records and files, for good; its id stands in brackets behind the name',
    async run(house, whom = '', id) {
      const { accounts, accountDeletions, feedback } = house;
      // Compared as text: `07` is not request 7, but is looked up as a mobile number next.
      const request = feedback.deletionRequests().find((one) => String(one.id) === whom);
      const learner = request?.user_id ?? accounts.idOfMobile(whom);
      if (!learner) throw new Error(`There is no open request and no account with the number "${whom}".`);
      // The ids of requests and accounts look alike: one taken for the other would delete somebody else.
      if (id !== String(learner))
        throw new Error(
          `That is ${nameAndId(house, learner)}. To delete this account: account delete ${whom} ${learner}`,
        );
      // Once the account is removed, its name can't be looked up any more.
      const who = nameAndId(house, learner);
      // If this breaks off, the request is still open, and the same command goes on with the
      // deletion.
      await accountDeletions.remove(learner);
      printRecord(`Deleted: ${who}.`);
    },
  },
};

function faceNamed(word?: string): Face {
  if (word !== 'nickname' && word !== 'avatar') throw new Error('It is either the nickname or the avatar.');
  return word;
}

function setLocked(house: House, whom: string | undefined, locked: boolean): void {
  const learner = learnerNamed(house, whom);
  house.accounts.setLocked(learner, locked);
  printRecord(`${locked ? 'Locked' : 'Unlocked'}: ${nameAndId(house, learner)}.`);
}
