/*
 * Runs one operator command from the command line and ends. The command tables of the server's
 * areas are merged into one, the typed words pick an entry from it, and that entry runs on a house
 * built from the settings and the installed database. An unknown command prints the list of all, a
 * failing one its message; both end with status 1.
 */
import { accountCommands } from './accounts/commands';
import { backupCommands } from './backup';
import { systemClock } from './clock';
import { type Commands, onOneLine } from './command';
import { openInstalledDatabase } from './database/database';
import { feedbackCommands } from './feedback/commands';
import { databaseFile, openHouse } from './house';
import { messageCommands } from './messages/commands';
import { pointsCommands } from './points/commands';
import { questionCommands } from './qa/commands';
import { reportCommands } from './reports/commands';
import { readSettings } from './settings';
import { shopCommands } from './shop/commands';
import { siteCommands } from './site/commands';
import { supportCommands } from './support/commands';
import { waitingWordCommands } from './workbook/own/commands';

/** What a person does who runs this server, while it runs or not: both work on the same database. */
const commands: Commands = {
  ...accountCommands,
  ...backupCommands,
  ...feedbackCommands,
  ...messageCommands,
  ...pointsCommands,
  ...questionCommands,
  ...reportCommands,
  ...shopCommands,
  ...siteCommands,
  ...supportCommands,
  ...waitingWordCommands,
};

// Whoever has read enough closes the output, as `head` does. What the command does, it does to its end.
process.stdout.on('error', (error: NodeJS.ErrnoException) => {
  if (error.code !== 'EPIPE') throw error;
});

const typed = process.argv.slice(2);
/**
 * Two words are tried before one, so `shop open` is found as a whole before `shop` is looked up.
 * `hasOwn` keeps inherited names such as `toString` from passing for commands.
 */
const name = [2, 1].map((length) => typed.slice(0, length).join(' ')).find((one) => Object.hasOwn(commands, one));
if (name === undefined) {
  console.error('npm run operator -- …');
  for (const [command, { words = '', does }] of Object.entries(commands)) {
    console.error(`  ${command} ${words}\n      ${does}`);
  }
  process.exitCode = 1;
} else {
  try {
    const settings = readSettings();
    const house = openHouse(settings, systemClock, openInstalledDatabase(databaseFile(settings)));
    // As many words as the name has are dropped, and the rest become arguments: after `shop open`
    // they start at the third word.
    await commands[name]!.run(house, ...typed.slice(name.split(' ').length));
    house.db.close();
  } catch (error) {
    console.error(error instanceof Error ? onOneLine(error.message) : error);
    process.exitCode = 1;
  }
}
