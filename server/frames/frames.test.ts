import { describe, expect, it } from 'vitest';
import type { FrameCatalogAnswer } from '../../contract/avatarFrame';
import { testServer } from '../testing';

const SPROUT = { frame_id: 1, expected_points: 30 };

async function learnerWith(points: number) {
  const server = await testServer();
  const me = server.learner();
  server.house.points.book(me.id, { bizType: 'admin_manual_recharge', cause: 1, change: points });
  const catalog = async () => (await me.get<FrameCatalogAnswer>('/avatar_frame/catalog')).data;
  return { ...server, me, catalog };
}

describe('avatar frames', () => {
  it('cost their price once, also when two devices buy at the same moment', async () => {
    const { me, catalog } = await learnerWith(100);
    const answers = await Promise.all([SPROUT, SPROUT].map((body) => me.post('/avatar_frame/redeem', body)));

    expect(answers.map(({ data }) => data)).toEqual([
      { owned: true, balance: 70, duplicated: false },
      { owned: true, balance: 70, duplicated: true },
    ]);
    const { items, current } = await catalog();
    expect(items.filter(({ owned }) => owned)).toMatchObject([{ id: 1 }]);
    expect(current.source).toBe('none');
  });

  it.each([
    ['at another price than was shown', 1, 20, '价格已变化，请重新确认'],
    ['that is off sale', 16, 360, '该头像框暂不可兑换'],
    ['for more points than there are', 12, 1500, '积分不足'],
    ['of an achievement', 101, 0, '头像框不存在，请重新加载'],
  ])('refuse a frame %s', async (_case, frame_id, expected_points, msg) => {
    const { me, catalog } = await learnerWith(400);
    expect(await me.post('/avatar_frame/redeem', { frame_id, expected_points })).toMatchObject({ code: 0, msg });
    const { balance, items, legacy_items: others } = await catalog();
    expect([balance, items.some(({ owned }) => owned), others]).toEqual([400, false, []]);
  });

  it('are worn by their owner alone, seen by others, and come off when they are taken back', async () => {
    const { me, house, learner, catalog } = await learnerWith(1);
    const other = learner();
    const koi = { source: 'legacy', id: 202 };
    const onBoard = async () => (await other.get('/leaderboard/board', { metric: 'points', period: 'all' })).data;
    house.frames.grant(me.id, 'koi');

    expect((await other.post('/avatar_frame/equip', koi)).msg).toBe('尚未拥有该头像框');
    expect((await me.post('/avatar_frame/equip', koi)).data).toEqual({
      current: { ...koi, image_url: '/static/frames/koi.png' },
    });
    expect((await catalog()).legacy_items).toMatchObject([koi]);
    expect(await onBoard()).toMatchObject({ list: [{ avatar_frame_url: '/static/frames/koi.png' }] });

    house.frames.revoke(me.id, 'koi');
    expect(await catalog()).toMatchObject({ legacy_items: [], current: { source: 'none', id: 0, image_url: '' } });
    expect(await onBoard()).toMatchObject({ list: [{ avatar_frame_url: '' }] });
  });
});
