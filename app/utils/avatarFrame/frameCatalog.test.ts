/*
 * These tests fix which picture addresses a frame may load, which rows of a server's answer become
 * frames, and which failure texts reach the learner. The functions are called with plain values,
 * and the tables pair each raw value with the exact result, so a changed rule shows up as one
 * failing row.
 */
import { expect, it } from 'vitest';
import { avatarFrameErrorText, normalizeAvatarFrameCatalog, sanitizeAvatarFrameUrl } from './frameCatalog';

const SITE = 'https://api.example';

// In the row with API.example only the scheme is replaced, so the host keeps its capitals. The
// host api.example.evil.test merely begins like the site's: the comparison includes the slash
// after the host, so it fails and the row ends in an empty text.
it.each([
  [' /static/frames/koi.png ', SITE, '/static/frames/koi.png'],
  ['HTTPS://cdn.example/a.png', SITE, 'HTTPS://cdn.example/a.png'],
  ['uploads/a.png', `${SITE}/`, `${SITE}/uploads/a.png`],
  ['/uploads/a.png', SITE, `${SITE}/uploads/a.png`],
  ['HTTP://API.example/a.png', SITE, 'https://API.example/a.png'],
  ['http://127.0.0.1:8787/a.png', 'http://127.0.0.1:8787', 'http://127.0.0.1:8787/a.png'],
  ['http://api.example.evil.test/a.png', SITE, ''],
  ['javascript:alert(1)', SITE, ''],
  ['//cdn.example/a.png', SITE, ''],
  ['/\\cdn.example/a.png', SITE, ''],
  ['a b.png', SITE, ''],
  [7, SITE, ''],
])('the picture "%s" on %s is loaded from "%s"', (value, base, url) => {
  expect(sanitizeAvatarFrameUrl(value, base)).toBe(url);
});

it('keeps of a catalogue what can be shown and worn', () => {
  const image_url = '/static/a.png';
  // Only three of six rows stay. The second id 1 repeats the key catalog:1, id 2 has no picture,
  // and id 0 is accepted from the legacy source alone.
  const { frames, categories, current, balance } = normalizeAvatarFrameCatalog({
    balance: '12',
    categories: [{ id: 2 }, { id: 0, name: '无' }],
    items: [{ id: '1', image_url, owned: 1, status: '1', points: -3 }, { id: 1, image_url, title: '重复' }, { id: 2 }],
    legacy_items: [
      { source: 'legacy', image_url },
      { id: 0, image_url },
      { id: 1, image_url },
    ],
    current: { source: 'gift', id: 1, image_url },
  });
  expect(frames).toMatchObject([
    { key: 'catalog:1', title: '头像框', owned: true, status: 1, points: 0 },
    { key: 'legacy:0', owned: true },
    { key: 'achievement:1', owned: true },
  ]);
  // The unknown source "gift" becomes "none" and loses its picture, but the id stays 1.
  expect([categories, current, balance]).toEqual([
    [{ id: 2, name: '未命名分类' }],
    { source: 'none', id: 1, image_url: '' },
    12,
  ]);
  expect(() => normalizeAvatarFrameCatalog({ items: [] })).toThrow('头像框数据异常，请重试');
});

it.each([
  [{ msg: '积'.repeat(80) }, '积'.repeat(70)],
  [{ statusCode: 500, data: { msg: '维护中' } }, '维护中'],
  [{ msg: 'frame_locked' }, '失败'],
  [new Error('request:fail'), '失败'],
])('tells the learner of %o', (failure, text) => {
  expect(avatarFrameErrorText(failure, '失败')).toBe(text);
});
