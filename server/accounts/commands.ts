import { type Commands, printRecord, timeText } from '../command';
import type { House } from '../house';
import { learnerNamed } from './learnersNamed';

export const accountCommands: Commands = {
  'account lock': {
    words: '<mobile number>',
    does: 'signs an account out and keeps it out',
    run: (house, mobile) => setLocked(house, mobile, true),
  },
  'account unlock': {
    words: '<mobile number>',
    does: 'lets it in again',
    run: (house, mobile) => setLocked(house, mobile, false),
  },
  'account deletions': {
    does: 'who has asked to be deleted, oldest first, and what stands in the way',
    run({ feedback, accounts, accountDeletions, points }) {
      const requests = feedback.deletionRequests();
      for (const { id, user_id: userId, nickname, answered, createtime } of requests) {
        const open = [`${points.balance(userId)} points`, ...accountDeletions.holds(userId)].join('; ');
        const who = `${nickname}  ${accounts.mobileOf(userId) ?? 'no number'}`;
        printRecord(`${id}  ${timeText(createtime)}${answered ? '  (answered)' : ''}  ${who}  ${open}`);
      }
      if (requests.length === 0) console.log('Nobody has asked.');
    },
  },
  'account keep': {
    words: '<request>',
    does: 'closes a request for deletion, since the learner has changed their mind',
    run({ feedback }, request) {
      feedback.closeDeletion(Number(request));
      console.log('Closed, and the learner is told.');
    },
  },
  'account delete': {
    words: '<request | mobile number>',
    does: 'deletes an account with all its records and files, for good',
    run(house, whom) {
      const request = house.feedback.deletionRequests().find(({ id }) => String(id) === whom);
      house.accountDeletions.remove(request?.user_id ?? learnerNamed(house, whom));
      console.log('Deleted.');
    },
  },
};

function setLocked(house: House, mobile: string | undefined, locked: boolean): void {
  house.accounts.setLocked(learnerNamed(house, mobile), locked);
  console.log(locked ? 'Locked.' : 'Unlocked.');
}
