// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { openApp } from '../../testing/openApp';
import { newPhone, openPage, settle } from '../../testing/openPage';
import DictionaryResultsPage from './cnresult.vue';

/**
 * Level 0 stands for a word without a level. All hits share one reading, so the entry id has to
 * tell their sounds apart.
 */
const hit = (id: number, headword: string, jlpt_level = 0) => ({ id, headword, kana: 'よみ', jlpt_level });

/**
 * The answers are set before the page opens, because it asks for its results while opening. The
 * suggestions are empty, so the other direction finds nothing.
 */
async function openResults(list: object[]) {
  const phone = newPhone();
  phone.answer('/dict/entries', { list, total: list.length, has_exact_match: true });
  phone.answer('/dict/entries/suggest', { list: [], has_exact_match: true });
  phone.answer('/dict_entry/contentRevision', { content_revision: '' });
  const page = await openPage(phone, DictionaryResultsPage, `/pages/search/cnresult?word=${encodeURIComponent('人')}`);
  return { phone, page };
}

it('shows all that a Chinese word can be in Japanese, level by level', async () => {
  const { phone, page } = await openResults([hit(1, '人', 5), hit(2, '人間', 3), hit(3, '者')]);
  // Both parameters have to be there, in either order.
  expect(phone.asked('/dict/entries')[0]?.url).toMatch(/query_type=zh&?.*page_size=20|page_size=20.*query_type=zh/);
  expect(page.text()).toContain('共找到 3 个结果');

  await page.tap('筛选');
  // Only levels that occur are offered: 者 has none and adds no choice. Index 1 is then N3, which
  // leaves 人間 alone.
  expect(page.state.actionSheetDlg.itemList).toEqual(['全部', 'N3', 'N5']);
  page.state.actionSheetDlgSelect(1);
  await settle();
  expect(page.text()).toContain('共找到 1 个结果');

  // The other direction makes its own request and drops the chosen level, which could otherwise
  // hide new results.
  await page.tap('日→中');
  expect(phone.asked('/dict/entries/suggest')).toHaveLength(1);
  expect(page.text()).toContain('暂无匹配结果');
  expect(page.state.levelFilter).toBe('');
});

it('says why it cannot filter', async () => {
  // The first tap on the filter finds a result without a level, the one after the change of
  // direction finds no results, and each has its own message.
  const { phone, page } = await openResults([hit(3, '者')]);
  await page.tap('筛选');
  await page.tap('日→中');
  await page.tap('筛选');
  expect(phone.toasts).toEqual(['结果无等级信息，无法筛选', '暂无可筛选的结果']);
});

it('keeps a guessed word when the keyboard closes', async () => {
  // The address lacks the ュ, so the corrected word expected below cannot be the typed text itself.
  const app = await openApp(`/pages/search/cnresult?word=${encodeURIComponent('コミニケーション')}`);
  await app.tap('日→中');
  await app.pass({ seconds: 6 });
  expect(app.text()).toContain('コミュニケーション');
});

it('speaks one word at a time, and none once it is left', async () => {
  const { phone, page } = await openResults([hit(1, '人'), hit(2, '人間')]);
  await page.tap('播放 人');
  // The sound is asked for by the reading, not by the headword.
  expect(phone.sounds[0]?.src).toContain(`/speech/word?text=${encodeURIComponent('よみ')}&entry_id=1`);
  await page.tap('播放 人間');
  // The second sound ends the first, and opening a word then ends the second.
  expect(phone.sounds.map(({ destroyed }) => destroyed)).toEqual([true, false]);
  await page.tap('人間');
  expect(phone.sounds.map(({ destroyed }) => destroyed)).toEqual([true, true]);
});

it('forgets the results of another login', async () => {
  const { phone, page } = await openResults([hit(1, '人')]);
  // The token changes while the page is in the background, so it is the return to the foreground
  // that has to drop the old rows.
  page.stack.setForeground(false);
  phone.platform.storage.set('token', 'token-2');
  page.stack.setForeground(true);
  await settle();
  expect(page.text()).toContain('暂无匹配结果');
});
