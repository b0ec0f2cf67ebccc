/*
 * Starts a test server while listening for its routes, and turns the GET and POST ones under /api
 * into a table of endpoints with their fields. The other tests here walk that table:
 * `plausibleFields` makes values from the schemas, and `ask` puts them into the path and into the
 * query or payload of an injected request. The listener has to be in place before the server is
 * built, and the table is complete only once the app is ready.
 */
import { subscribe, unsubscribe } from 'node:diagnostics_channel';
import type { FastifyInstance, RouteOptions } from 'fastify';
import { testServer, type TestServer, type TestSettings } from '../testing';

/** For tests that hold for every endpoint. */

export type Fields = Record<string, unknown>;

interface Schema {
  type?: string;
  enum?: unknown[];
  const?: unknown;
  anyOf?: Schema[];
  minimum?: number;
  items?: Schema;
  properties?: Record<string, Schema>;
  required?: string[];
  default?: unknown;
}

export interface Endpoint {
  method: 'GET' | 'POST';
  /** Below /api, such as `/shop/orders/id/:id`. */
  path: string;
  /** Of path, query and body together. */
  fields: Record<string, Schema>;
  /** The fields without which no request passes. */
  required: string[];
  publishes: boolean;
}

type ServerWithEndpoints = TestServer & { endpoints: Endpoint[] };

/** A server, and its endpoints as it registers them: none can be forgotten. */
export async function serverWithEndpoints(settings?: TestSettings): Promise<ServerWithEndpoints> {
  const routes: RouteOptions[] = [];
  const listen = (message: unknown) =>
    (message as { fastify: FastifyInstance }).fastify.addHook('onRoute', (route) => void routes.push(route));
  // Fastify publishes this as an instance is created, and an `onRoute` hook sees only routes added
  // after it. Subscribing after `testServer` would leave the table empty.
  subscribe('fastify.initialization', listen);
  const server = await testServer(settings).finally(() => unsubscribe('fastify.initialization', listen));
  await server.app.ready();
  const endpoints = routes.flatMap(({ method, url, schema = {}, config }): Endpoint[] => {
    if (!url.startsWith('/api/') || (method !== 'GET' && method !== 'POST')) return [];
    const parts = [schema.params, schema.querystring, schema.body] as (Schema | undefined)[];
    // Where two parts share a name, the later one wins: body over query over path.
    const fields = Object.fromEntries(parts.flatMap((part) => Object.entries(part?.properties ?? {})));
    // A field with a default may be left out, as Fastify fills it in before the handler runs.
    const required = parts.flatMap((part) => part?.required ?? []).filter((name) => !('default' in fields[name]!));
    const publishes = config?.publishes === true;
    return [{ method: method as Endpoint['method'], path: url.slice('/api'.length), fields, required, publishes }];
  });
  return { ...server, endpoints };
}

export function ask({ app }: TestServer, { method, path }: Endpoint, values: Fields, token?: string) {
  const query = Object.fromEntries(Object.entries(values).map(([name, value]) => [name, String(value)]));
  const sent = method === 'GET' ? { query } : { payload: values };
  // With `{ id: 7 }`, `/shop/orders/id/:id` becomes `/shop/orders/id/7`. A missing or empty value
  // leaves `:id` standing, so the URL still matches its route.
  const url = path.replace(/:(\w+)/g, (step, name: string) => encodeURIComponent(query[name] ?? '') || step);
  return app.inject({ method, url: `/api${url}`, headers: token ? { token } : {}, ...sent });
}

/** Passes its schema, as far as that can be guessed: another value beside such ones reaches the handler. */
function plausible(schema: Schema): unknown {
  if (schema.anyOf) return plausible(schema.anyOf[0]!);
  if (schema.properties) return plausibleFields(schema.properties);
  if (schema.items) return [plausible(schema.items)];
  // A minimum of 5 gives 5, while a minimum of 0 or none gives 1.
  return schema.const ?? schema.enum?.at(-1) ?? Math.max(1, schema.minimum ?? 1);
}

export const plausibleFields = (fields: Record<string, Schema>, names = Object.keys(fields)): Fields =>
  Object.fromEntries(names.map((name) => [name, plausible(fields[name]!)]));
