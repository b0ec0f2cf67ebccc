import { buildApp } from './app';
import { openHouse } from './house';
import { compressBuild } from './http/web';
import { readPeople } from './people/sampleLearners';
import { readSettings } from './settings';

const settings = readSettings();
const house = openHouse(settings);
house.sampleLearners.settle(readPeople());
const app = await buildApp(house);

const stop = async (): Promise<void> => {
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
