import { existsSync } from 'node:fs';
import { accountCommands } from './accounts/commands';
import type { Commands } from './command';
import { feedbackCommands } from './feedback/commands';
import { openHouse } from './house';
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

const [subject = '', action = '', ...words] = process.argv.slice(2);
const command = commands[`${subject} ${action}`];
if (!command) {
  console.error('npm run operator -- …');
  for (const [name, { words: usage = '', does }] of Object.entries(commands)) {
    console.error(`  ${name} ${usage}\n      ${does}`);
  }
  process.exitCode = 1;
} else {
  try {
    const settings = readSettings();
    if (!existsSync(settings.dataFolder)) throw new Error(`There is no data folder ${settings.dataFolder} yet.`);
    const house = openHouse(settings);
    await command.run(house, ...words);
    house.db.close();
  } catch (error) {
    console.error(error instanceof Error ? error.message : error);
    process.exitCode = 1;
  }
}
