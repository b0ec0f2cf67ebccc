// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { offline, succeed } from '../../../platform/fake/fakePlatform';
import { newPhone, openPage, settle } from '../../testing/openPage';
import KanaChartPage from './index.vue';

/**
 * One row with one kana and one gap. Its reading is "x", so that text from the server can be told
 * from the "ka" that the page shows without an answer.
 */
const aRow = (kana: string) => ({ rows: [{ cells: [{ kana, romaji: 'x' }, null] }] });

it('shows the chart of the type that is chosen, and only that', async () => {
  const phone = newPhone();
  phone.answer('/workbook/kanaChart', aRow('あ'));
  const page = await openPage(phone, KanaChartPage, '/pages/kana/index');
  expect(page.text()).toContain('あ行あx');
  expect(page.text()).not.toContain('か行');

  // Keeps each request open until the test answers it by hand, so an answer can come after the
  // type has changed.
  const answers: ((kana: string) => void)[] = [];
  phone.answer(
    '/workbook/kanaChart',
    () => new Promise((answer) => answers.push((kana) => answer(succeed(aRow(kana))))),
  );
  await page.tap('片假名');
  expect(page.text()).toContain('カka');
  expect(page.text()).toContain('ヂdi');
  await page.tap('平假名');
  // Answers the request for 片假名 when 平假名 is chosen again; this late chart must not replace the one
  // on show.
  answers[0]!('ア');
  await settle();
  expect(page.text()).toContain('かka');
  await page.tap('平假名');
  // One request on opening and one for each of the two changes. Tapping the type that is already
  // chosen adds none.
  expect(phone.asked('/workbook/kanaChart')).toHaveLength(3);

  await page.tap('只看假名');
  expect(page.text()).not.toContain('ka');
});

it('speaks one kana at a time, also without a chart from the server', async () => {
  const phone = newPhone();
  phone.answer('/workbook/kanaChart', offline());
  const page = await openPage(phone, KanaChartPage, '/pages/kana/index');
  for (const kana of ['と', 'ち', 'ぢ']) await page.tap(kana);
  // Each tap destroys the sound before it, so only the last of the three is still alive.
  expect(phone.sounds.map(({ src, destroyed }) => [src.replace(/^http.*\/api/, ''), destroyed])).toEqual([
    ['/static/audio/kana/to-883a2373.mp3', true],
    [`/speech/word?text=${encodeURIComponent('ち')}`, true],
    [`/speech/word?text=${encodeURIComponent('ぢ')}`, false],
  ]);
  phone.sounds[2]!.fire('error', { errCode: 1, errMsg: '' });
  expect(phone.toasts.at(-1)).toBe('发音加载失败，请稍后重试');
  await page.stack.back();
  expect(phone.sounds[2]!.destroyed).toBe(true);
});
