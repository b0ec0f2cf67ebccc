/*
 * Tests the diagnostics from end to end on a fake phone: what is blacked out of a text, how errors
 * are recorded together with the trails that led to them, what the export holds, and which version
 * is told. The trails and events go through the phone's storage, so the tests look at stored
 * entries as well as at answers. Each test starts with a new phone, and its state is changed in
 * the middle of a test where the order matters.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { FakePhone } from '../../../platform/fake/fakePlatform';
import { newPhone } from '../../testing/openPage';
import { recordRouteBreadcrumb, recordStudyBreadcrumb } from './breadcrumbs';
import { redactDiagnosticText } from './redactDiagnosticText';
import { exportDiagnostics, recordRuntimeError } from './runtimeDiagnostics';
import { buildInfo, readVersionInfo } from './versionInfo';

let phone: FakePhone;

beforeEach(() => {
  // The table below quotes this token inside an error message, where no key before it gives it
  // away.
  phone = newPhone({ token: 'f3a9c0ffee' });
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

describe('what is handed to the support', () => {
  // A sensitive key followed by a colon or an equals sign costs the rest of the text, so "x":1 and
  // ", later" disappear. A bearer login without such a key is blacked out only up to the comma.
  // The word "token" without a sign after it, and "tokenize:", stay as they are.
  it.each([
    ['GET https://a.example/api/search?q=恋人#top failed twice', 'GET https://a.example/api/search failed twice'],
    ['at "/pages/search/index?keyword=恋人" and on', 'at "/pages/search/index" and on'],
    ['in (/词典/一覧?q=恋人) there', 'in (/词典/一覧) there'],
    ['sent {"entry_id":3,"content":"私の秘密","x":1}', 'sent {"entry_id":3,"content":[REDACTED]'],
    ['body: "{\\"user_answer\\":\\"私は\\"}"', 'body: "{\\"user_answer\\":[REDACTED]'],
    ['Authorization: Bearer abc, later', 'Authorization:[REDACTED]'],
    ['refused Bearer abc.def, try again', 'refused Bearer [REDACTED], try again'],
    ['Set-Cookie = id\nnext line', 'Set-Cookie =[REDACTED]'],
    ["'f3a9c0ffee\\n' is not a valid header value", "'[REDACTED]\\n' is not a valid header value"],
    [
      `Unexpected token '<', "小林的日记"... is not valid JSON`,
      `Unexpected token '<', "[REDACTED]"... is not valid JSON`,
    ],
    ['Unexpected token < in JSON, no answer yet', 'Unexpected token < in JSON, no answer yet'],
    ['tokenize: nothing to hide', 'tokenize: nothing to hide'],
  ])('%s', (text, redacted) => expect(redactDiagnosticText(text)).toBe(redacted));

  it('takes no time over a long text without spaces', () => {
    const started = performance.now();
    // A million characters with a slash at every second one: a pattern that ran to the end again
    // from each slash would take quadratic time. The length is 1000 and the ellipsis.
    expect(redactDiagnosticText('a/'.repeat(500_000))).toHaveLength(1001);
    expect(performance.now() - started).toBeLessThan(1000);
  });
});

describe('an error', () => {
  // The last rows are values that are hard to turn into words: an object without a prototype has
  // no toString, and the proxy throws on every property that is read. Recording must answer with
  // an empty message and not throw an error of its own.
  it.each([
    ['a text', 'broken', 'broken'],
    ['an error', new TypeError('broken'), 'broken'],
    ['an error without words', new TypeError(''), 'TypeError'],
    ['a failure of the phone', { errMsg: 'request:fail' }, 'request:fail'],
    ['a rejection', { reason: 'gone' }, 'gone'],
    ['nothing', undefined, ''],
    ['a value without a text', Object.create(null), ''],
    [
      'a value that breaks when it is looked at',
      new Proxy(
        {},
        {
          get: () => {
            throw new Error('no');
          },
        },
      ),
      '',
    ],
  ])('is told in words when %s was thrown', (_kind, thrown, message) => {
    expect(recordRuntimeError('js_error', thrown).message).toBe(message);
  });

  it('is kept with the way that led to it, and the last twenty are exported', () => {
    // Recorded before the errors, since an event carries the trails as they stand when it happens.
    recordRouteBreadcrumb('http://phone.test/pages/word/detail?id=3');
    recordStudyBreadcrumb({
      event: 'answer_submit',
      session_id: 12,
      question_no: 4,
      mode: 'Timed',
      section_code: '1a',
    });
    // One more than the 50 that stay in storage, so the first error has to make room.
    for (let count = 1; count <= 51; count += 1) recordRuntimeError('js_error', `error ${count}`);

    expect(phone.platform.storage.get('runtime_diagnostics_v1')).toHaveLength(50);
    const document = JSON.parse(exportDiagnostics()) as ReturnType<typeof JSON.parse>;
    expect(document).toMatchObject({
      schema: 'runtime_diagnostics_v3',
      breadcrumbs: [{ route: '/pages/word/detail' }],
    });
    expect(document.events).toHaveLength(20);
    // The newest event stands last. The site and the query are gone from the route, the session id
    // has become a text and the mode is in small letters.
    expect(document.events.at(-1)).toMatchObject({
      message: 'error 51',
      breadcrumbs: [{ route: '/pages/word/detail' }],
      study_breadcrumbs: [{ session_id: '12', question_no: 4, mode: 'timed' }],
    });
    // Needs a check of its own, because toMatchObject ignores additional properties. The step
    // itself is kept although its section code was refused.
    expect(document.events.at(-1).study_breadcrumbs[0]).not.toHaveProperty('section_code');
  });

  it('is still answered when the storage is full or holds something else', () => {
    // The spoilt values must be written before the storage is declared full.
    phone.platform.storage.set('runtime_diagnostics_v1', 'spoilt');
    phone.platform.storage.set('runtime_route_breadcrumb_v1', [null, { route: 3 }]);
    phone.storageFull = true;
    expect(recordRuntimeError()).toMatchObject({ type: 'runtime_error', message: '' });
    // No event is left: the stored text isn't a list, and the new error found no room.
    expect(JSON.parse(exportDiagnostics())).toMatchObject({ events: [] });
  });
});

describe('breadcrumbs', () => {
  it('only move their time when the same page is shown again', () => {
    // The clock stands still until it is advanced, which makes the times below exact.
    vi.useFakeTimers({ now: Date.parse('2026-12-01T04:00:00Z') });
    // The first two routes are the same page once they are cleaned. Its entry therefore moves from
    // second 0 to second 1, the next page gets second 2, and the empty route adds nothing at
    // second 3.
    for (const route of ['pages/a/b', '/pages/a/b?x=1', 'pages/c/d', '']) {
      recordRouteBreadcrumb(route);
      vi.advanceTimersByTime(1000);
    }
    // An empty route records nothing, so this only reads the trail.
    expect(recordRouteBreadcrumb('')).toEqual([
      { route: '/pages/a/b', at: '2026-12-01T04:00:01.000Z' },
      { route: '/pages/c/d', at: '2026-12-01T04:00:02.000Z' },
    ]);
    vi.useRealTimers();
  });

  it.each([{ question_no: 0 }, { session_id: '012' }, { session_id: '' }, { event: 'answer' }])(
    'keep no step with %j',
    (fault) => {
      // Each fault replaces one field of a step that would otherwise be kept, so the empty list is
      // due to that field alone.
      const step = { event: 'position_sync', session_id: '12', question_no: 1, ...fault };
      expect(recordStudyBreadcrumb(step)).toEqual([]);
    },
  );
});

it('tells the version of the build in a release, and else that of the phone', () => {
  phone.systemInfo = { ...phone.systemInfo, appVersion: '0.9', appVersionCode: '9' };
  // The name comes from the build, but "__CODE__" doesn't count as a code, so the phone's 9 is
  // told instead.
  const build = { ...buildInfo, versionName: '1.2', versionCode: '__CODE__', releaseBuild: true };
  expect(readVersionInfo(build)).toMatchObject({ versionName: '1.2', versionCode: '9', buildSha: '待构建注入' });
  expect(readVersionInfo({ ...build, releaseBuild: false })).toMatchObject({ versionName: '0.9', versionCode: '9' });
  // The revision and the time are judged separately: the first is told, the second still gives the
  // fixed text.
  phone.platform.device.buildMark = { revision: '0c1d2e3f4a5b', time: '__TIME__' };
  expect(readVersionInfo(build)).toMatchObject({ buildSha: '0c1d2e3f4a5b', buildTime: '待构建注入' });
  // The package is asked field by field too: its name 1.1 is used, while its empty code falls back
  // to the phone's 9.
  phone.platform.native = { os: 'iOS', appPackage: () => ({ id: 'app.x', versionName: '1.1', versionCode: '' }) };
  expect(readVersionInfo(build)).toMatchObject({ runtimeVersionName: '1.1', runtimeVersionCode: '9' });
});
