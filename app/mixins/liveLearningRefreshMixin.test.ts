// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { defineComponent } from 'vue';
import { newPhone, openPage, settle } from '../testing/openPage';
import { type LiveLearningHost, liveLearningRefreshMixin } from './liveLearningRefreshMixin';

// Faked before the page opens, so that the interval set in the mixin's `onShow` moves only when
// `wait` advances it.
beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** A page that shows entry 1, and a server that has it in `revision`. */
async function openCard() {
  const server = { revision: 'r1', reads: 0, failure: null as unknown, answer: async () => {} };
  const Card = defineComponent({
    mixins: [liveLearningRefreshMixin],
    data: () => ({ entry: 1, refreshed: [] as string[], applies: true, busy: false }),
    computed: {
      // The component's own computed property takes precedence over the mixin's of the same name,
      // so the checks run against the methods below.
      liveLearningHost(): LiveLearningHost {
        return this;
      },
    },
    methods: {
      getLiveLearningScope(): string {
        return this.entry ? `entry:${this.entry}` : '';
      },
      async readLiveLearningRevision() {
        server.reads += 1;
        // Awaited before failure and revision are looked at, so a test can switch login or page
        // while the read is still under way.
        await server.answer();
        if (server.failure) throw server.failure;
        return server.revision;
      },
      async refreshLiveLearningContent(revision: string) {
        this.refreshed.push(revision);
        // With `false` the mixin doesn't note the revision, so the next check finds it new again.
        return this.applies;
      },
      canRefreshLiveLearningContent(): boolean {
        return !this.busy;
      },
    },
    render: () => null,
  });
  const phone = newPhone();
  const page = await openPage(phone, Card, '/pages/word/detail');
  // Goes in steps of one check interval and settles after each. Ten seconds at once would fire two
  // ticks while the first check still waits, and the second would be turned away by
  // `liveLearningChecking`. So `wait(10)` gives two whole checks.
  const wait = async (seconds: number) => {
    for (let passed = 0; passed < seconds; passed += 5) {
      vi.advanceTimersByTime(5000);
      await settle();
    }
  };
  return { phone, page, card: page.state, server, wait };
}

it('refreshes once at opening, and then only when the content has changed', async () => {
  const { card, server, wait } = await openCard();
  expect(card.refreshed).toEqual(['r1']);
  await wait(10);
  // One read at opening and one for each of two ticks make 3; the unchanged 'r1' calls for no
  // second refresh.
  expect([server.reads, card.refreshed]).toEqual([3, ['r1']]);
  server.revision = 'r2';
  await wait(10);
  expect(card.refreshed).toEqual(['r1', 'r2']);
  // The server stays at 'r2', but a new scope empties the noted revision, so the same 'r2' is
  // taken in again.
  card.entry = 2;
  await wait(5);
  expect(card.refreshed).toEqual(['r1', 'r2', 'r2']);
});

it('tries again what the page could not take in', async () => {
  const { card, server, wait } = await openCard();
  card.applies = false;
  server.revision = 'r2';
  await wait(10);
  expect(card.refreshed).toEqual(['r1', 'r2', 'r2']);
});

it('leaves a page alone that is busy, typed in, covered or left', async () => {
  const { page, card, server, wait } = await openCard();
  server.revision = 'r2';
  card.busy = true;
  await wait(5);
  card.busy = false;
  card.liveLearningInputFocused = true;
  await wait(5);
  card.liveLearningInputFocused = false;
  await page.stack.push('/pages/kana/index');
  await wait(5);
  // The only read is the one at opening: being busy or typed in ends a check before it reads, and
  // covering the page stops the timer.
  expect([server.reads, card.refreshed]).toEqual([1, ['r1']]);
  await page.stack.back();
  await settle();
  // Coming back checks at once, without a tick of the clock.
  expect(card.refreshed).toEqual(['r1', 'r2']);
  await page.stack.back();
  await wait(10);
  expect(server.reads).toBe(2);
});

it('drops an answer that arrives for another login or after the page was covered', async () => {
  const { phone, page, card, server, wait } = await openCard();
  server.revision = 'r2';
  // The token changes during the read, so the identity taken at its start no longer matches and
  // the revision is dropped.
  server.answer = async () => phone.platform.storage.set('token', 'somebody else');
  await wait(5);
  server.answer = async () => void (await page.stack.push('/pages/kana/index'));
  await wait(5);
  expect([server.reads, card.refreshed]).toEqual([3, ['r1']]);
});

it('says once for each reason that the content is gone, and nothing of a lost connection or on the next page', async () => {
  const { phone, page, server, wait } = await openCard();
  server.failure = { errMsg: 'request:fail' };
  await wait(5);
  expect(phone.toasts).toEqual([]);
  server.failure = { code: 0, msg: 'entry_not_found', data: null };
  // Two checks meet the same reason, but the second finds it already noted in
  // `liveLearningNotice`: one toast.
  await wait(10);
  // `data.error` goes before `msg`, so 'workbook_not_found' is the reason and not 'refused'. It
  // differs from the last one and brings the second toast.
  server.failure = { code: 0, msg: 'refused', data: { error: 'workbook_not_found' } };
  await wait(5);
  expect(phone.toasts).toHaveLength(2);
  server.failure = { code: 0, msg: 'workbook_source_context_unavailable', data: null };
  // The page is covered before the failure arrives, so even a new reason stays unsaid and the
  // count remains 2.
  server.answer = async () => void (await page.stack.push('/pages/kana/index'));
  await wait(5);
  expect(phone.toasts).toEqual(Array(2).fill('内容已调整，已学记录保留，请返回重新进入'));
});
