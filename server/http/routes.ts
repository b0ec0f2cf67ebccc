import type { TypeBoxTypeProvider } from '@fastify/type-provider-typebox';
import type { FastifyBaseLogger, FastifyInstance, RawServerDefault } from 'fastify';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { TSchema } from 'typebox';
import type { House } from '../house';

export type App = FastifyInstance<
  RawServerDefault,
  IncomingMessage,
  ServerResponse,
  FastifyBaseLogger,
  TypeBoxTypeProvider
>;

/** A domain's `routes.ts` exports one of these: the schema of each endpoint and one call into its store. */
export type Routes = (api: App, house: House) => void;

/** Of a setting whose fields are all optional: one without a schema could never be saved, and nothing else would tell. */
export type SchemasOf<Setting> = Record<keyof Setting, TSchema>;
