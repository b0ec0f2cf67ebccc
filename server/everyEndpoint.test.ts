/*
 * Builds a table of the endpoints from the routes a test server registers, and uses it for two
 * checks. Without a token, everything outside `OPEN` has to answer with code 401. With one,
 * unsuitable values are put into one field at a time, and none may lead to a status of 500. Both
 * fill the remaining fields with values guessed from the schema, so that a request is not turned
 * away for those.
 */
import { subscribe, unsubscribe } from 'node:diagnostics_channel';
import type { FastifyInstance, RouteOptions } from 'fastify';
import { expect, it } from 'vitest';
import type { ApiEnvelope } from '../contract/envelope';
import { testServer, type TestServer } from './testing';

/** What answers without a login. An endpoint that joins them is a decision, and is written down here. */
const OPEN = `
  /user/applechallenge /user/applelogin /user/login /user/mobilelogin /user/resetpwd /user/wechatlogin /sms/send
  /app_update/check /banner/list /common/siteInfo /h5/shareConfig /protocol/detail /protocol/view /report/meta /support/config
  /dict/entries /dict/entries/id/ /dict/entries/suggest /dict/hotSearch /dict_entry/contentRevision /search/aiSuggest
  /search/listenWord /workbook/kanaChart
  /article/comments /article/detail /article/list /comment/list /comment/replies /pronunciation/list
  /listen/media/ /speech/clip/ /speech/word
  /shop/comments /shop/displayConfig /shop/items /shop/items/id/ /shop/seckillCurrent`;

interface Schema {
  type?: string;
  enum?: unknown[];
  const?: unknown;
  anyOf?: Schema[];
  minimum?: number;
  items?: Schema;
  properties?: Record<string, Schema>;
}

interface Endpoint {
  method: 'GET' | 'POST';
  path: string;
  fields: Record<string, Schema>;
}

/** A server, and its endpoints as it registers them: none can be forgotten. */
async function serverWithEndpoints(): Promise<TestServer & { endpoints: Endpoint[] }> {
  const routes: RouteOptions[] = [];
  const listen = (message: unknown) =>
    (message as { fastify: FastifyInstance }).fastify.addHook('onRoute', (route) => void routes.push(route));
  // Subscribed before the server exists, since the hook has to be added before the first route.
  subscribe('fastify.initialization', listen);
  const server = await testServer({ shipped: true, samples: true }).finally(() =>
    unsubscribe('fastify.initialization', listen),
  );
  // Routes inside plugins are registered while the app gets ready, so the list is read only after
  // this.
  await server.app.ready();
  const endpoints = routes.flatMap(({ method, url, schema }): Endpoint[] => {
    if (!url.startsWith('/api/') || (method !== 'GET' && method !== 'POST')) return [];
    // Takes the body if there is one, else the query. Path parameters are not among the fields.
    const { properties: fields = {} } = (schema?.body ?? schema?.querystring ?? {}) as Schema;
    return [{ method: method as Endpoint['method'], path: url.slice('/api'.length), fields }];
  });
  return { ...server, endpoints };
}

function ask({ app }: TestServer, { method, path }: Endpoint, values: Record<string, unknown>, token?: string) {
  const query = Object.fromEntries(Object.entries(values).map(([name, value]) => [name, String(value)]));
  const sent = method === 'GET' ? { query } : { payload: values };
  // The path goes out as registered: in `/shop/items/id/:id` the text `:id` itself serves as the
  // value.
  return app.inject({ method, url: `/api${path}`, headers: token ? { token } : {}, ...sent });
}

/** Passes its schema, as far as that can be guessed: a hostile value beside such ones reaches the handler. */
function plausible(schema: Schema): unknown {
  // The first alternative stands for all, and is asked for before `properties` and `items`.
  if (schema.anyOf) return plausible(schema.anyOf[0]!);
  if (schema.properties) return plausibleFields(schema.properties);
  if (schema.items) return [plausible(schema.items)];
  // A constant comes first, then the last choice of an enum, then a number of at least 1.
  return schema.const ?? schema.enum?.at(-1) ?? Math.max(1, schema.minimum ?? 1);
}

const plausibleFields = (fields: Record<string, Schema>): Record<string, unknown> =>
  Object.fromEntries(Object.entries(fields).map(([name, schema]) => [name, plausible(schema)]));

/**
 * 2 ** 53 is the first integer beyond the safe ones, and the text of signs holds quotes, wildcards
 * of LIKE, a backslash and a null character. In a GET request they are sent as text, so that `{ a:
 * 1 }` arrives as `[object Object]`.
 */
const hostileValues = [null, '', -1, 1.5, 2 ** 53, 1e308, '字'.repeat(10_000), `'"%_\\\0(*`, { a: 1 }, [[], -1, 1e308]];

it('refuses a caller without a login everywhere but at the open endpoints', async () => {
  const server = await serverWithEndpoints();
  const open: string[] = [];
  for (const endpoint of server.endpoints) {
    const answer = await ask(server, endpoint, plausibleFields(endpoint.fields));
    // An answer that is not JSON, such as a page or a file, counts as open, and must not be
    // parsed.
    const isEnvelope = String(answer.headers['content-type']).includes('json');
    // Cut at the first parameter: `/dict/entries/id/:id` is listed as `/dict/entries/id/`.
    if (!isEnvelope || answer.json<ApiEnvelope>().code !== 401) open.push(endpoint.path.split(':')[0]!);
  }
  // Works both ways: an endpoint that has become open fails, and so does one in `OPEN` that now
  // wants a login. The set joins paths that are alike once cut.
  expect([...new Set(open)].sort()).toEqual(OPEN.trim().split(/\s+/).sort());
});

it('fails nowhere over a value of the wrong type, size or form', { timeout: 300_000 }, async () => {
  const server = await serverWithEndpoints();
  const failures = new Set<string>();
  for (const endpoint of server.endpoints) {
    // Some endpoints end the login, and some count what one learner sends.
    for (const name of Object.keys(endpoint.fields)) {
      // A new learner for each field, who then sends all the values for it.
      const { token } = server.learner();
      for (const value of hostileValues) {
        const answer = await ask(server, endpoint, { ...plausibleFields(endpoint.fields), [name]: value }, token);
        // Any other status passes, a refusal by the schema included. The value is cut to 20
        // characters, as one of them is 10,000 long.
        if (answer.statusCode === 500) failures.add(`${endpoint.path} ${name}=${JSON.stringify(value).slice(0, 20)}`);
      }
    }
  }
  expect([...failures]).toEqual([]);
});
