import type { TypeBoxTypeProvider } from '@fastify/type-provider-typebox';
import Fastify, { type FastifyBaseLogger, type FastifyInstance, type RawServerDefault } from 'fastify';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Clock } from './clock';
import type { Db } from './database/database';
import { answerInEnvelopes } from './http/envelope';
import { Refusal } from './http/refusal';
import type { Settings } from './settings';

/** What every domain may use. */
export interface House {
  db: Db;
  clock: Clock;
  settings: Settings;
}

export type App = FastifyInstance<
  RawServerDefault,
  IncomingMessage,
  ServerResponse,
  FastifyBaseLogger,
  TypeBoxTypeProvider
>;

/** A domain's `routes.ts` exports one of these: the schema of each endpoint and one call into its store. */
export type Routes = (api: App, house: House) => void;

const BODY_LIMIT_BYTES = 1_048_576;

/** Puts the house together without opening a port, so that tests can ask it through `app.inject()`. */
export async function buildApp(house: House): Promise<App> {
  const app: App = Fastify({
    bodyLimit: BODY_LIMIT_BYTES,
    logger: process.env['NODE_ENV'] === 'test' || process.env['VITEST'] ? false : { level: 'warn' },
    // Query values arrive as text; numbers are read where a schema asks for them, and a value more is simply not seen.
    ajv: { customOptions: { coerceTypes: 'array', removeAdditional: true, allErrors: false } },
  }).withTypeProvider<TypeBoxTypeProvider>();

  await app.register(
    async (scope) => {
      const api = scope as unknown as App;
      answerInEnvelopes(api);
      api.setNotFoundHandler(() => {
        throw new Refusal('not_found', null, 0, 404);
      });
      for (const routes of domains) routes(api, house);
    },
    { prefix: '/api' },
  );
  return app;
}

const domains: Routes[] = [];
