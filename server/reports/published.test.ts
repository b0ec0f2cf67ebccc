/*
 * Holds the operator's search to the table of endpoints: each one marked as publishing must either
 * have an example post here or be listed as reaching the operator alone. Every example is then
 * sent in turn, and the search must find one post more than before.
 */
import { expect, it } from 'vitest';
import { toneWav } from '../../e2e/kit/tone';
import { aNote, aQuestion, aTeam } from '../community/testing';
import { testWord } from '../dictionary/testWord';
import { serverWithEndpoints } from '../endpoints/routeTable';
import { granted } from '../learning/testing';
import { customerOf, testGood } from '../shop/testShop';
import { findPosts } from './posts';

const TEXT = '加我好友';

/** These reach the operator alone. */
const letters = ['/feedback/consultation', '/feedback/question', '/feedback/submit', '/support/send'];

it('lets an operator find whatever others can read, by whichever endpoint it came', async () => {
  const { house, learner, endpoints } = await serverWithEndpoints();
  const author = learner();
  house.dictionary.replace([testWord({ id: 1, headword: '山', kana: 'やま', gloss: '山' })]);
  house.shop.goods.replace([testGood('sheet', { type: 'virtual', gives: { kind: 'sheet', text: '表' } })]);
  const article = { title: '', intro: '', author: '', level: '', category: '', cover: '', picture: '', content: '' };
  house.articles.replace([{ name: 'news', publishTime: 0, ...article }]);
  // The recording has to be kept first, since the post about it names its id and path.
  const take = await house.uploads.keep(author.id, Buffer.from(toneWav(1)));

  // The order counts: the update and the comment on note 1 need the note created before them. The
  // third element is what to search for if it is not `TEXT`: a recording, for instance, is found
  // by its path.
  const posts: [path: string, body: Record<string, unknown>, text?: string][] = [
    ['/article/comment', { id: 1, content: TEXT }],
    ['/comment/create', { entry_id: 1, content: TEXT }],
    ['/note/create', aNote({ title: TEXT })],
    ['/note/update', aNote({ id: 1, content: `${TEXT}！` }), `${TEXT}！`],
    ['/note_community/commentCreate', { community_note_id: 1, content: TEXT }],
    ['/pronunciation/create', { entry_id: 1, attachment_id: take.id, audio_path: take.path }, take.path],
    ['/qa/answerCreate', { question_id: 1, content: TEXT }],
    ['/qa/questionCreate', aQuestion({ content: TEXT })],
    ['/shop/comment', { order_id: customerOf(house, author.id).buy('sheet'), rating: 1, content: TEXT }],
    ['/team/create', aTeam({ name: TEXT })],
    ['/workbook/create', { title: '词本', description: TEXT, is_public: 1 }],
  ];
  const published = endpoints.filter((endpoint) => endpoint.publishes).map(({ path }) => path);
  // A new publishing endpoint fails here until it gets an example or a place among `letters`.
  expect([...posts.map(([path]) => path), ...letters].sort()).toEqual(published.sort());

  // The answer in the list needs a question 1, and its own example for questions comes later.
  house.helpBoard.ask(author.id, { ...aQuestion(), images: '[]' });
  for (const [path, body, text = TEXT] of posts) {
    // Earlier examples hold the same text, so only the difference tells. The update searches for
    // its longer text, which the note did not hold before.
    const before = findPosts(house.db, text).length;
    granted(await author.post(path, body));
    expect(findPosts(house.db, text).length, path).toBe(before + 1);
  }
});
