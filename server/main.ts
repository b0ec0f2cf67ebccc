import { buildApp } from './app';
import { openHouse } from './house';
import { readSettings } from './settings';

const settings = readSettings();
const house = openHouse(settings);
const app = await buildApp(house);

const stop = async (): Promise<void> => {
  await app.close();
  house.db.close();
};
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => void stop());

try {
  console.log(`Varnelo: ${await app.listen({ host: settings.host, port: settings.port })}`);
} catch (error) {
  console.error(`Varnelo cannot start: ${error instanceof Error ? error.message : error}`);
  await stop();
  process.exitCode = 1;
}
