// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { defineComponent, h } from 'vue';
import { newPhone, openPage } from '../../testing/openPage';
import { readRoundSummary } from '../../utils/learning/roundSummary';
import { getLoginEpoch } from '../../utils/login/loginEpoch';
import ShareBtn, { type ShareVeto } from './ShareBtn.vue';

const round = { mode: 'classic', wordCount: 8, totalCount: 10, correctCount: 8 };

/** A page of statistics with the button, and what it opens when it is tapped. */
async function tapShare(props: Record<string, unknown>, onShare?: (button: ShareVeto) => void) {
  const phone = newPhone();
  // Taken from the phone's present login, so by default the button belongs to the learner who taps
  // it.
  const token = { accountToken: 'token-1', accountEpoch: getLoginEpoch(phone.platform.storage) };
  const Page = defineComponent({
    render() {
      // The reference is read when the event comes, because the button does not exist yet while
      // the page renders for the first time.
      const hear = () => onShare?.(this.$refs['button'] as ShareVeto);
      // The order matters: a test's props may replace the token or the epoch, but not the
      // listener.
      return h(ShareBtn, { ref: 'button', ...token, ...props, onShare: hear });
    },
  });
  const page = await openPage(phone, Page, '/pages/profile/data');
  await page.tap('分享');
  // The queue belongs to user 7 and may not exist if nothing was counted. Other events can lie in
  // it too, hence the filter by name.
  const events = phone.platform.storage.get('analytics_queue_v1_u7') ?? [];
  const counted = (events as { event_name: string; target_id: string }[])
    .filter(({ event_name }) => event_name === 'share_button_click')
    .map(({ target_id }) => target_id);
  return { phone, page, counted, address: page.address() };
}

it('opens the poster with what is known, and leaves out what is not', async () => {
  // Zero is a value and stays in the address, while an empty string and null are dropped. An
  // object travels as encoded JSON; its "&" would otherwise start a new parameter.
  const params = { type: 'practice', range: 'month', category: '', learned: 0, theme: { level: 'N3&' }, beat: null };
  const { address } = await tapShare({ params });
  expect(address).toBe(
    `/pages/learn/share-data?type=practice&range=month&learned=0&theme=${encodeURIComponent('{"level":"N3&"}')}`,
  );
});

it('says why nothing can be shared now', async () => {
  // A disabled button neither opens the poster nor counts the tap; it only shows its message.
  const { phone, counted, address } = await tapShare({ disabled: true, disabledMessage: '统计加载中' });
  expect([phone.toasts, counted, address]).toEqual([['统计加载中'], [], '/pages/profile/data']);
});

it('lets the page keep the poster shut, and counts the tap all the same', async () => {
  const params = { type: 'ranking' };
  // The flag is set while the event is being handled, and the button looks at it afterwards. By
  // then the tap is counted, so only the opening is prevented.
  const { counted, address } = await tapShare({ params }, (button) => (button._defaultPrevented = true));
  expect([counted, address]).toEqual([['ranking'], '/pages/profile/data']);
});

it('hands a learning round over by an id', async () => {
  const { phone, page, address } = await tapShare({ params: { type: 'learning_round', round } });
  // The address carries an id instead of the numbers; the round itself lies in the phone's
  // storage, where the next page reads it.
  expect(address).toMatch(/^\/pages\/learn\/share-data\?type=learning_round&round_id=round_[\w]+$/);
  const id = page.stack.pages().at(-1)?.query['round_id'];
  expect(readRoundSummary(phone.platform.storage, id)).toMatchObject(round);
});

// The first two rows spoil the login and keep a good round; the last keeps the login and spoils
// the round. The message tells the two reasons apart.
it.each([
  ['of an earlier login', { accountEpoch: -1 }, round, '账号已变化，请重新完成学习后分享'],
  ['whose account is not known', { accountToken: '' }, round, '账号已变化，请重新完成学习后分享'],
  ['that has no words', {}, { ...round, wordCount: 0 }, '本轮成果不完整，暂不可分享'],
])('shares no round %s', async (_name, login, summary, toast) => {
  const { phone, address } = await tapShare({ params: { type: 'learning_round', round: summary }, ...login });
  expect([phone.toasts, address]).toEqual([[toast], '/pages/profile/data']);
});
