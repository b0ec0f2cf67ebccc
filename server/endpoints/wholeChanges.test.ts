/*
 * Runs requests that write more than once, then runs them again with the last write made to fail,
 * and expects no change to be left. The first run tells how many changes there are, which is the
 * number the second one needs.
 */
import { expect, it, vi } from 'vitest';
import { install } from './attempts';
import { type Belongings, type CommonGround, giveBelongings } from './belongings';
import { ownRequests } from './ownRequests';
import type { Fields } from './routeTable';

vi.mock('../http/publishing', () => ({ limitPublishing: () => {} }));

/** They name nothing private, and write in several tables. */
function moreRequests({ publicNote }: Belongings, ground: CommonGround): [paths: string, fields: Fields][] {
  // The suffix keeps this token apart from `ground.token`.
  const purchase = {
    client_token: `${ground.token}-more`,
    consignee: '甲',
    mobile: '13800000000',
    detail: '南京路1号',
  };
  return [
    ['/shop/orders/redeem', { ...purchase, item_id: ground.parcel }],
    ['/shop/orders/redeem', { ...purchase, item_id: ground.coupon }],
    ['/practice/sessionStart', { mode: 'subject', paper_id: 51, section_code: 'grammar' }],
    ['/note_community/commentCreate', { community_note_id: publicNote, content: '评论' }],
  ];
}

/** What is left of these harms nobody: how long a recording lasts, and a recording without its sound, whose file is cleared away later. */
const MAY_STAY = ['/pronunciation/create: attachment', '/pronunciation/delete: pronunciation'];

it('leaves nothing of a request whose last write fails', async () => {
  const { house, learner, attempt, spelledOut, ground } = await install();
  const owner = learner();
  const own = await giveBelongings(house, owner, '甲');
  const torn: string[] = [];
  let tried = 0;
  for (const { endpoint, fields } of spelledOut([...ownRequests(own, ground), ...moreRequests(own, ground)])) {
    const { changes } = await attempt(owner, endpoint, fields);
    // With fewer than two changes there is no earlier write that could be left behind.
    if (changes.length < 2) continue;
    tried += 1;
    // A request that made four changes is run again with 4, the place of the write that fails.
    const left = await attempt(owner, endpoint, fields, changes.length);
    if (left.changes.length > 0) torn.push(`${endpoint.path}: ${left.changes.map(({ table }) => table).join()}`);
  }
  // Equal in content and order: an exception that no longer occurs fails here too, and the entries
  // follow the order of the requests.
  expect(torn).toEqual(MAY_STAY);
  expect(tried).toBeGreaterThan(30);
});
