import { buildApp } from './app';
import { Content } from './content';
import { openHouse } from './house';
import { compressBuild } from './http/web';
import { readPeople } from './people/sampleLearners';
import { readVoices, settleVoices } from './people/sampleVoices';
import { readSettings } from './settings';

const settings = readSettings();
const house = openHouse(settings);
house.sampleLearners.settle(readPeople());
const content = new Content(house);
content.refresh();
settleVoices(house, readVoices());
const app = await buildApp(house);

/** So soon does the running app show what somebody has just edited. */
const CONTENT_CHECK_MS = 2000;
const contentCheck = setInterval(() => {
  try {
    content.refresh();
  } catch (error) {
    console.error('The changed content cannot be read yet:', error);
  }
}, CONTENT_CHECK_MS);

const stop = async (): Promise<void> => {
  clearInterval(contentCheck);
  await app.close();
  house.db.close();
};
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => void stop());

try {
  console.log(`Varnelo: ${await app.listen({ host: settings.host, port: settings.port })}`);
  void compressBuild().catch((error: unknown) => console.error('The build stays uncompressed:', error));
} catch (error) {
  console.error(`Varnelo cannot start: ${error instanceof Error ? error.message : error}`);
  await stop();
  process.exitCode = 1;
}
