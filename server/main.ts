import { buildApp } from './app';
import { Content } from './content';
import { claim } from './database/claim';
import { beginFresh } from './database/freshDatabase';
import { removeLeftovers } from './database/leftovers';
import { furnish } from './furnish';
import { databaseFile, openHouse } from './house';
import { readSettings } from './settings';
import { StartFailure } from './startFailure';

/** So soon does the running app show what somebody has just edited. */
const CONTENT_CHECK_MS = 2000;

/** Reminders are set to the minute. */
const MINUTE_MS = 60_000;

/** A server that stops waits so long for answers under way. */
const LAST_ANSWERS_MS = 5000;

async function start(): Promise<void> {
  const settings = readSettings();
  const lock = claim(settings.dataFolder);
  console.log('Varnelo starts. After an upgrade it brings its database up to date first, which may take a minute.');
  beginFresh(databaseFile(settings));
  const house = openHouse(settings);
  const content = new Content(house);
  furnish(house, content);
  // Both are read once. Whoever needed them first would keep everybody waiting for a fifth of a second.
  house.exams.bank.all();
  house.wordBank.all();
  const app = await buildApp(house);

  const contentCheck = setInterval(() => {
    try {
      content.refresh();
    } catch (error) {
      console.error('The changed content cannot be read yet:', error);
    }
  }, CONTENT_CHECK_MS);

  const everyMinute = {
    leftovers: () => removeLeftovers(house.db, house.clock),
    reminders: () => house.reminders.sendAllDue(),
  };
  const minuteCheck = setInterval(async () => {
    for (const [what, attend] of Object.entries(everyMinute)) {
      try {
        await attend();
      } catch (error) {
        console.error(`The ${what} wait for the next minute:`, error);
      }
    }
  }, MINUTE_MS);

  const stop = async (): Promise<void> => {
    clearInterval(contentCheck);
    clearInterval(minuteCheck);
    // Who never finishes a request would keep the server from ending.
    setTimeout(() => app.server.closeAllConnections(), LAST_ANSWERS_MS).unref();
    await app.close();
    house.db.close();
    lock.close();
  };
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => void stop());

  try {
    console.log(`Varnelo: ${await app.listen({ host: settings.host, port: settings.port })}`);
  } catch (error) {
    await stop();
    throw error;
  }
}

try {
  await start();
} catch (error) {
  // What the system refuses explains itself: a port that is taken, a folder or a database that cannot be read.
  const isExplained = error instanceof StartFailure || (error instanceof Error && 'code' in error);
  console.error('Varnelo cannot start:', isExplained ? error.message : error);
  process.exitCode = 1;
}
