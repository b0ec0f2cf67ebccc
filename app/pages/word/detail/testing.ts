/*
 * Sets up a fake phone with prepared dictionary answers and opens the word detail page on it.
 * Answers are registered by path before the page opens, because the page asks for them while it
 * loads. A test that needs other data registers another answer for the same path on the returned
 * phone.
 */
import { succeed } from '../../../../platform/fake/fakePlatform';
import { newPhone, openPage } from '../../../testing/openPage';
import WordDetailPage from '../detail.vue';

/** For tests: what the dictionary says of a word. */
export const entryDetail = (id: number, headword: string, more: Record<string, unknown> = {}) => ({
  entry: { id, headword, kana: 'よみ', pos: '动词' },
  pos_list: [{ id: id * 10, pos: '动词' }],
  active_pos_id: id * 10,
  senses: [{ id: 1, zh_gloss: `${headword}的意思` }],
  ...more,
});

/** A phone whose server knows 食べる (1) and 飲む (2), and nothing of the learner's folders. */
export function wordPhone(login?: Parameters<typeof newPhone>[0]) {
  const phone = newPhone(login);
  phone.answer('/dict/entries/id/1', entryDetail(1, '食べる'));
  phone.answer('/dict/entries/id/2', entryDetail(2, '飲む'));
  phone.answer('/dict/entries', ({ query }) => {
    // `indexOf` gives -1 for an unknown or absent keyword, so adding 1 makes that 0, which stands
    // for no match. 飲む is at index 1 and gets id 2, the id it has in the answers above.
    const id = ['食べる', '飲む'].indexOf(query.get('keyword') ?? '') + 1;
    return succeed({ list: id ? [{ id, headword: query.get('keyword') }] : [], has_exact_match: id > 0 });
  });
  phone.answer('/dict/entries/suggest', { list: [], has_exact_match: false });
  phone.answer('/search/aiSuggest', { list: [] });
  phone.answer('/search/historyRecord', {});
  phone.answer('/favorite/wordFolders', { folder_ids: [] });
  phone.answer('/favorite/setFolders', {});
  phone.answer('/dict_entry/contentRevision', { content_revision: 'r1' });
  return phone;
}

export const openWord = (phone: ReturnType<typeof wordPhone>, query = 'id=1') =>
  openPage(phone, WordDetailPage, `/pages/word/detail?${query}`);
