/*
 * Tests the keyword and tag search of the note feed against a plain substring search over the same
 * texts. More than a thousand other notes make some searches too common for the short list of
 * `fewHolding`, so both ways of finding posts are used. Afterwards notes are edited, hidden,
 * deleted and removed with their account, and the index has to follow each time.
 */
import { expect, it } from 'vitest';
import { postLimits } from '../../contract/community';
import { inTransaction } from '../database/database';
import { testServer } from '../testing';
import { aNote, writeNote } from './testing';

/** More than a search reads one by one. */
const OTHERS = 1100;

it('finds a text of any length wherever it stands, and at once what is edited, hidden or deleted', async () => {
  const { house, learner } = await testServer();
  const [writer, reader] = [learner(), learner()];
  const texts = [
    '听力练习',
    '他说"你好"。',
    'a*b NEAR c',
    'JLPT N1',
    '100% \\ 1_0',
    '買う🌸🌸',
    'に'.repeat(postLimits.note),
    'に',
  ];
  const ids: Record<string, number> = {};
  for (const content of texts) ids[content] = await writeNote(writer, { title: '题', content, tags: [] });
  // Written straight to the store in one transaction, which spares 1100 requests and as many
  // commits. All carry the tag 听力, yet the keyword 听力 must not find them, since it is looked for
  // in the text and not in the tags.
  inTransaction(house.db, () => {
    for (let count = 0; count < OTHERS; count += 1)
      house.notes.add(writer.id, { title: '词', content: `第${count}个单词`, tags: ['听力'], is_public: 1 }, []);
  });
  // Sorted, because the order of the feed is not what is compared here.
  const found = async (query: object) => {
    const { data } = await reader.get<{ list: { content: string }[] }>('/note_community/feed', { ...query });
    return data.list.map(({ content }) => content).sort();
  };
  // The measure for the index: whatever holds the keyword, regardless of case.
  const holding = (keyword: string) =>
    texts.filter((text) => text.toLowerCase().includes(keyword.toLowerCase())).sort();

  // One or two signs are looked up as the beginning of an indexed row, three or more as
  // overlapping rows of three: 力练习 is one row, "你好"。 makes three. Quotes, `*`, `%`, `_` and `near`
  // mean something to the query languages and must be found as plain text. 🌸 counts as one sign
  // though it takes two UTF-16 units.
  const keywords = [
    '听',
    '听力',
    '力练习',
    '习',
    '"',
    '"你',
    '"你好"。',
    '*',
    'near',
    'jlpt n',
    'n1',
    '0%',
    '\\',
    '_',
    '🌸',
    '🌸🌸',
    'う🌸',
    'に',
    'にに',
  ];
  // The keyword of 1000 signs is cut to 100 before the search, and must still find just the long
  // text. The keyword stands beside each result so that a failure tells which one it was.
  for (const keyword of [...keywords, 'に'.repeat(1000), '没有的', 'んん', 'ん', '" OR "'])
    expect([keyword, await found({ keyword })]).toEqual([keyword, holding(keyword)]);
  expect(await found({ keyword: 'に\0' })).toEqual(holding('に'));
  // Of the numbers 0 to 1099, 110 end in 9, so the 20 are one full page and not all that match.
  expect(await found({ keyword: '9个单词', tag: '听力' })).toHaveLength(20);
  expect([await found({ tag: '写作' }), await found({ keyword: '第7个', tag: '听力' })]).toEqual([[], ['第7个单词']]);

  const [edited, hidden, gone] = [ids['听力练习']!, ids['JLPT N1']!, ids['買う🌸🌸']!];
  await writer.post('/note/update', { id: edited, ...aNote({ content: '阅读练习', tags: ['写作'] }) });
  await writer.post('/note/update', { id: hidden, ...aNote({ content: 'JLPT N1', is_public: 0 }) });
  await writer.post('/note/delete', { id: gone });
  expect(await Promise.all(['听力练', '阅读', 'jlpt', '🌸'].map((keyword) => found({ keyword })))).toEqual([
    [],
    ['阅读练习'],
    [],
    [],
  ]);
  expect(await found({ tag: '写作' })).toEqual(['阅读练习']);
  // Public again by the default of `aNote`, so the note has to return to the index.
  await writer.post('/note/update', { id: hidden, ...aNote({ content: 'JLPT N1' }) });
  expect(await found({ keyword: 'jlpt' })).toEqual(['JLPT N1']);

  await house.accountDeletions.remove(writer.id);
  for (const table of ['note', 'qa_question']) {
    // FTS5 takes this insert as a command, not as a row, and raises an error when the index is
    // damaged.
    house.db.exec(`INSERT INTO ${table}_text (${table}_text) VALUES ('integrity-check')`);
    // A sign left behind here would belong to a post that no longer exists.
    expect(house.db.prepare(`SELECT term FROM ${table}_signs`).all()).toEqual([]);
  }
});
