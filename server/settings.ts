import { resolve } from 'node:path';

/** The folder of the project: both `server/settings.ts` and the built `dist/server.js` lie one level below it. */
export const projectFolder = resolve(import.meta.dirname, '..');

export interface Settings {
  host: string;
  port: number;
  /** At which visitors open the app. */
  origin?: string;
  /** Database, uploads and spoken texts: everything that must survive a restart. */
  dataFolder: string;
  /** Simulated devices may ask for WeChat codes and Apple tokens; never set where real people log in. */
  simulatedIdentities: boolean;
  /** A fresh install begins with sample learners and what they wrote. */
  samples: boolean;
  /** The address to which each login code is posted. With it, no phone frame gets any message. */
  messageGateway?: string;
  /** So many login codes may be sent within an hour, to all numbers together. */
  codesAnHour: number;
  /** Addresses or ranges of proxies, joined by commas, whose word on who the visitor is counts. */
  trustedProxy?: string;
}

export function readSettings(env: NodeJS.ProcessEnv = process.env): Settings {
  const port = Number(env['PORT'] ?? 8787);
  if (!Number.isInteger(port) || port < 0 || port > 65535) throw new Error(`PORT is no port number: ${env['PORT']}`);
  const codesAnHour = Number(env['VARNELO_CODES_AN_HOUR'] || 1000);
  if (!Number.isInteger(codesAnHour) || codesAnHour < 1)
    throw new Error(`VARNELO_CODES_AN_HOUR is no number of codes: ${env['VARNELO_CODES_AN_HOUR']}`);
  return {
    host: env['HOST'] ?? '127.0.0.1',
    port,
    origin: env['VARNELO_ORIGIN'] ? new URL(env['VARNELO_ORIGIN']).origin : undefined,
    dataFolder: resolve(projectFolder, env['VARNELO_DATA'] || '.data'),
    simulatedIdentities: env['VARNELO_SIMULATED_IDENTITIES'] === '1',
    samples: env['VARNELO_SAMPLES'] !== '0',
    messageGateway: env['VARNELO_MESSAGE_GATEWAY'] || undefined,
    codesAnHour,
    trustedProxy: env['VARNELO_TRUSTED_PROXY'] || undefined,
  };
}
