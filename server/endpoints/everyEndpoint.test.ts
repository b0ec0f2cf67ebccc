import { expect, it } from 'vitest';
import type { ApiEnvelope } from '../../contract/envelope';
import { ask, plausibleFields, serverWithEndpoints } from './routeTable';

/** What answers without a login. An endpoint that joins them is a decision, and is written down here. */
const OPEN = `
  /user/applechallenge /user/applelogin /user/login /user/mobilelogin /user/resetpwd /user/wechatlogin /sms/send
  /app_update/check /banner/list /common/siteInfo /h5/shareConfig /protocol/detail /protocol/view /report/meta /support/config
  /dict/entries /dict/entries/id/ /dict/entries/suggest /dict/hotSearch /dict_entry/contentRevision /search/aiSuggest
  /search/listenWord /workbook/kanaChart
  /article/comments /article/detail /article/list /comment/list /comment/replies /pronunciation/list
  /listen/media/ /speech/clip/ /speech/word
  /shop/comments /shop/displayConfig /shop/items /shop/items/id/ /shop/seckillCurrent`;

/** Names of fields in which a learner writes. */
const WRITTEN = /^(title|name|nickname|bio|content|description|reason|detail)$/;

/** What is written here, nobody else reads, or nobody can write much of it. All else says `publishes`, which keeps an account from flooding others. */
const KEPT = `
  /aftersale/apply /favorite/createFolder /report/create /shop/addressSave /shop/orders/redeem /user/profile`;

const hostileValues = [null, '', -1, 1.5, 2 ** 53, 1e308, '字'.repeat(10_000), `'"%_\\\0(*`, { a: 1 }, [[], -1, 1e308]];

it('refuses a caller without a login everywhere but at the open endpoints', async () => {
  const server = await serverWithEndpoints({ shipped: true, samples: true });
  const open: string[] = [];
  for (const endpoint of server.endpoints) {
    const answer = await ask(server, endpoint, plausibleFields(endpoint.fields));
    const isEnvelope = String(answer.headers['content-type']).includes('json');
    if (!isEnvelope || answer.json<ApiEnvelope>().code !== 401) open.push(endpoint.path.split(':')[0]!);
  }
  expect([...new Set(open)].sort()).toEqual(OPEN.trim().split(/\s+/).sort());
});

it('limits how much a learner writes for others', async () => {
  const { endpoints } = await serverWithEndpoints();
  const unlimited = endpoints.filter(
    ({ method, fields, publishes }) =>
      method === 'POST' && !publishes && Object.keys(fields).some((name) => WRITTEN.test(name)),
  );
  expect(unlimited.map(({ path }) => path).sort()).toEqual(KEPT.trim().split(/\s+/).sort());
});

it('fails nowhere over a value of the wrong type, size or form', async () => {
  const server = await serverWithEndpoints({ shipped: true, samples: true });
  const failures = new Set<string>();
  for (const endpoint of server.endpoints) {
    // Some endpoints end the login, and some count what one learner sends.
    for (const name of Object.keys(endpoint.fields)) {
      const { token } = server.learner();
      for (const value of hostileValues) {
        const answer = await ask(server, endpoint, { ...plausibleFields(endpoint.fields), [name]: value }, token);
        if (answer.statusCode === 500) failures.add(`${endpoint.path} ${name}=${JSON.stringify(value).slice(0, 20)}`);
      }
    }
  }
  expect([...failures]).toEqual([]);
});
