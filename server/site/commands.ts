/*
 * Operator commands that turn the words of a command line into calls of appUpdates.
 */
import type { Commands } from '../command';

export const siteCommands: Commands = {
  'update offer': {
    words: '<file.wgt> <code> <name> [forced] [notes]',
    does: 'lets installed apps replace themselves',
    run({ appUpdates }, file = '', code, name = '', ...words) {
      // After `forced`, Number(true) is 1 and slice(1) keeps the flag out of the notes; otherwise
      // slice(0) keeps every word.
      const force = words[0] === 'forced';
      appUpdates.offer(file, {
        version_code: Number(code),
        version_name: name,
        release_notes: words.slice(Number(force)).join(' '),
        force_update: Number(force),
      });
      console.log('Offered.');
    },
  },
  'update withdraw': {
    does: 'offers no package any more',
    run({ appUpdates }) {
      appUpdates.withdraw();
      console.log('Withdrawn.');
    },
  },
};
