import type { Commands } from '../command';
import type { House } from '../house';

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
};

function setLocked({ accounts }: House, mobile = '', locked: boolean): void {
  const id = accounts.idOfMobile(mobile);
  if (!id) throw new Error(`There is no account with the number "${mobile}".`);
  accounts.setLocked(id, locked);
  console.log(locked ? 'Locked.' : 'Unlocked.');
}
