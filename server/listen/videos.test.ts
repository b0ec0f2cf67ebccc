/*
 * Tests the video list, the kept A/B stretch, recordings and the tapped word through the HTTP
 * routes, against a server set up with the shipped content. Titles, counts and readings expected
 * here are those of that content and change with it. In the answers code 1 means done and code 0
 * refused.
 */
import { describe, expect, it } from 'vitest';
import type { EntryDetailRecord } from '../../contract/dictionary';
import { testServer } from '../testing';

async function videoServer() {
  const server = await testServer({ shipped: true });
  // Media are found by title, so the tests need no fixed ids.
  const titled = (title: string) => server.house.listen.catalogue.all('media').find((one) => one.title === title)!;
  return { ...server, titled, me: server.learner() };
}

type Rows = { list: (Record<string, unknown> & { id: number; video_url: string })[]; total: number };

it('lists videos and no dialogues, with the learner’s star, and serves them in pieces to anybody', async () => {
  const { me, app, titled } = await videoServer();
  const { id, lines } = titled('捨てられる食べ物');
  await me.post('/listen/toggleVideoFavorite', { media_id: id });
  expect((await me.get<Rows>('/listen/videos')).data.total).toBe(8);
  const { list } = (await me.get<Rows>('/listen/videos', { level: 'hard' })).data;
  // An array pattern also fixes the length: there are exactly two hard videos, and the starred one
  // is second. Its count is its number of lines.
  expect(list).toMatchObject([{ collected: false }, { id, collected: true, count: lines.length, topic: '社会' }]);

  // Asked without a learner's session. Both ends of a byte range count, so 0-99 is 100 bytes,
  // answered with 206 for a part.
  const piece = await app.inject({ url: list[0]!.video_url, headers: { range: 'bytes=0-99' } });
  expect([piece.statusCode, piece.headers['content-type'], piece.rawPayload.length]).toEqual([206, 'video/mp4', 100]);
  const { data } = await me.get<{ vocab: unknown[] }>('/listen/videoDetail', { id });
  expect(data).toMatchObject({ fav: true, vocab_locked: 0, video: { video_url: list[1]!.video_url, audio_url: '' } });
  expect(data.vocab[0]).toMatchObject({ text: '捨てる', type: '动词', line_id: lines[0]!.id });
});

it('keeps one stretch for each learner and media, and none that cannot be', async () => {
  const { me, learner, titled } = await videoServer();
  const { id: media_id, duration_ms } = titled('忙しい朝');
  // The end may lie up to 1000 ms beyond the duration. This is the last value that is accepted;
  // one more is among the wrong ones below.
  const kept = { a_ms: 0, b_ms: duration_ms + 1000 };
  await me.post('/listen/abSetting', { media_id, a_ms: 500, b_ms: 900, mode: 'ab' });
  // The second save replaces the first, as the reading further down shows.
  await me.post('/listen/abSetting', { media_id, ...kept, mode: 'ab' });
  // Each case spoils one field of a stretch from 0 to 100 that is otherwise good, so it can be
  // refused for that reason only: unknown media, a fraction, a negative start, an end not after
  // the start, an end too late.
  for (const wrong of [{ media_id: 999 }, { a_ms: 0.5 }, { a_ms: -1 }, { b_ms: 0 }, { b_ms: kept.b_ms + 1 }]) {
    expect((await me.post('/listen/abSetting', { media_id, a_ms: 0, b_ms: 100, ...wrong })).code).toBe(0);
  }
  // Still the stretch from before the five refusals, so none of them has written anything.
  expect((await me.get('/listen/abSetting', { media_id })).data).toEqual(kept);
  // Having no stretch is no failure: the code is 1 and the data null, for another learner as for
  // another media.
  expect(await learner().get('/listen/abSetting', { media_id })).toMatchObject({ code: 1, data: null });
  expect((await me.get('/listen/abSetting', { media_id: titled('お弁当を買う').id })).data).toBeNull();
});

it('has no takes to list or to delete', async () => {
  const { me } = await videoServer();
  expect((await me.get('/listen/recordings', { media_id: 1 })).data).toEqual({ list: [] });
  expect(await me.post('/listen/deleteRecording', { id: 1 })).toMatchObject({ code: 0, msg: '该录音不存在或已删除' });
});

describe('a tapped word', () => {
  type Answer = { status: string; entry_id: number; detail?: EntryDetailRecord };

  it('is the entry that its line means, in every line of every media', async () => {
    const { me, house } = await videoServer();
    const meant = new Map<string, string | undefined>();
    for (const { id: video_id, lines } of house.listen.catalogue.all('media')) {
      for (const { id: sentence_id, words } of lines) {
        // Picks words that are easily mistaken: particles, forms in kana and kanji with more than
        // one reading.
        for (const { text, furi } of words.filter((word) => /^(は|について|つき|降った|降りる|方)$/.test(word.text))) {
          const { data } = await me.post<Answer>('/search/listenWord', {
            word: text,
            kana: furi,
            video_id,
            sentence_id,
          });
          expect(data.detail?.entry.id).toBe(data.entry_id);
          // The reading is part of the key, so 方 read かた stays apart from 方 read otherwise. A word
          // in kana has an empty furi and goes by its text alone.
          meant.set(`${text}${furi && `(${furi})`}`, `${data.detail?.entry.headword} ${data.detail?.entry.kana}`);
        }
      }
    }
    // Only the listed forms are compared; others that the pattern found may be there too.
    expect(Object.fromEntries(meant)).toMatchObject({
      は: 'は は',
      について: 'について について',
      つき: '付く つく',
      '降った(ふった)': '降る ふる',
      '方(かた)': '方 かた',
    });
  });

  // The same 降りました leads to two verbs, depending on the reading. 図書 read とし is missing, because
  // the reading must fit the entry and a word with kanji is not sought by sound. さくら in kana finds
  // 桜.
  it.each([
    ['降りました', 'おりました', '降りる'],
    ['降りました', 'ふりました', '降る'],
    ['食べたくなかった', '', '食べる'],
    ['は', '', 'は'],
    ['さくら', '', '桜'],
    ['ついて', '', undefined],
    ['図書', 'とし', undefined],
    ['新幹', '', undefined],
  ])('without a line is matched exactly: %s %s', async (word, kana, headword) => {
    const { me } = await videoServer();
    // No media has the id 0, so no line can help and the dictionary alone decides.
    const { code, data } = await me.post<Answer>('/search/listenWord', { word, kana, video_id: 0 });
    expect([code, data.status, data.detail?.entry.headword]).toEqual([1, headword ? 'ready' : 'missing', headword]);
  });

  it('in kana is never an entry that only sounds like it', async () => {
    const { me, titled } = await videoServer();
    const { id: video_id, lines } = titled('見つからない本');
    const line = lines.find(({ jp }) => jp.includes('ように'))!;
    // The line holds よう without an entry, and that settles it: the dictionary is not searched for
    // words of the same sound.
    const { data } = await me.post<Answer>('/search/listenWord', { word: 'よう', video_id, sentence_id: line.id });
    expect(data).toEqual({ status: 'missing', entry_id: 0 });
  });

  it('is noted once for the operator when it stands in a line and has no entry', async () => {
    const { me, house, titled } = await videoServer();
    const { id: video_id, lines } = titled('りんごを育てる人');
    // All that our lines have is in the dictionary.
    house.dictionary.replace([]);
    // 木村 comes twice and is noted once. The full stop has no letter, and 捏造語 does not stand in the
    // line, so neither is noted.
    for (const word of ['木村', '木村', '。', '捏造語']) {
      const { data } = await me.post<Answer>('/search/listenWord', { word, video_id, sentence_id: lines[0]!.id });
      expect(data.status).toBe('missing');
    }
    expect(house.waitingWords.all()).toMatchObject([{ word: '木村', books: 0 }]);
    // Once admitted, the word is off the waiting list.
    expect(house.waitingWords.admit('木村', 1)).toBe(0);
    expect(house.waitingWords.all()).toEqual([]);
  });
});
