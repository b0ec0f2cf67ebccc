/*
 * Checks the life of a published recording over HTTP: upload, publishing, listing, likes and
 * deletion, and the refusals on the way. A sound is uploaded first and then published by its
 * attachment id and path together. Answers carry `code` 1 for success and 0 for a refusal, so the
 * tests read the body and not the HTTP status.
 */
import { expect, it } from 'vitest';
import type { PronunciationPage } from '../../contract/pronunciation';
import { toneWav } from '../../e2e/kit/tone';
import { testWord } from '../dictionary/testWord';
import { testServer, type TestLearner } from '../testing';
import { testPicture } from '../uploads/testPicture';

async function server() {
  const opened = await testServer();
  opened.house.dictionary.replace([testWord({ id: 1, headword: '山', kana: 'やま', gloss: '山' })]);
  const upload = (phone: TestLearner, content: Uint8Array | string = toneWav(1)) =>
    opened.house.uploads.keep(phone.id, Buffer.from(content));
  return { ...opened, upload };
}

/**
 * Needs nothing but `get`, so a guest can be passed as well as a learner.
 */
const list = async (phone: Pick<TestLearner, 'get'>, sort = 'latest') =>
  (await phone.get<PronunciationPage>('/pronunciation/list', { entry_id: 1, sort })).data;

it('publishes a take once, for everybody to hear and its owner to delete with its sound', async () => {
  const { app, learner, guest, upload, clock } = await server();
  const [phone, other] = [learner(), learner()];
  const publish = async (from: TestLearner) => {
    const take = await upload(from);
    const draft = { entry_id: 1, attachment_id: take.id, audio_path: take.path };
    // The phone asks again when no answer arrived.
    await from.post('/pronunciation/create', draft);
    // The repeated request must succeed like the first, without a second entry: the total of 2
    // below stands for two learners.
    expect(await from.post('/pronunciation/create', draft)).toMatchObject({ data: { audit_status: 'approved' } });
    // Sets the takes apart in time, so that the order by `latest` is certain.
    clock.pass({ minutes: 1 });
    return take.path;
  };
  const path = await publish(phone);
  await publish(other);

  const { list: rows, total } = await list(phone);
  expect(total).toBe(2);
  // The newest comes first, so the other learner's take leads and only the second row is the
  // phone's own.
  expect(rows.map(({ can_delete: canDelete }) => canDelete)).toEqual([false, true]);
  const mine = rows[1]!;
  expect(mine.audio_url).toBe(path);
  expect((await other.post('/pronunciation/toggleLike', { ugc_id: mine.id })).data).toEqual({
    liked: true,
    like_count: 1,
  });
  // One like lifts the older take above the newer one. The guest sees the count, but not the like
  // as theirs.
  expect((await list(guest, 'hot')).list[0]).toMatchObject({ id: mine.id, like_count: 1, is_liked: false });

  expect(await other.post('/pronunciation/delete', { ugc_id: mine.id })).toMatchObject({ code: 0 });
  // A refused deletion must leave the sound in place, too.
  expect((await app.inject(path)).statusCode).toBe(200);
  expect(await phone.post('/pronunciation/delete', { ugc_id: mine.id })).toMatchObject({ code: 1 });
  // Deleting the entry takes the file along; a row removed alone would leave the sound open to
  // anybody who has its path.
  expect((await app.inject(path)).statusCode).toBe(404);
  expect((await list(guest)).total).toBe(1);
});

it('names what is wrong with a take in the words that the word card knows', async () => {
  const { learner, upload } = await server();
  const [phone, other] = [learner(), learner()];
  const take = await upload(phone);
  const picture = await upload(phone, testPicture);
  // The text starts with `ID3`, as many MP3 files do, so a glance at the first bytes would let it
  // pass as sound.
  const [text, blip] = [await upload(phone, 'ID3 is how this text begins'), await upload(phone, toneWav(0.04))];
  const speech = await upload(phone, toneWav(140));
  // Valid as it stands for its owner. Each case below changes it just enough to meet one refusal.
  const draft = { entry_id: 1, attachment_id: take.id, audio_path: take.path };
  // A field set to `undefined` is left out of JSON and so arrives as missing. The case with an
  // empty change sends the valid draft from somebody who doesn't own the upload, and the one with
  // only the picture's path pairs it with another attachment's id.
  const refused: [TestLearner, object, string][] = [
    [phone, { entry_id: undefined }, 'entry_id_required'],
    [phone, { entry_id: 99 }, 'entry_not_found'],
    [phone, { attachment_id: undefined }, 'attachment_id_required'],
    [other, {}, 'attachment_not_owned'],
    [phone, { audio_path: '' }, 'audio_path_required'],
    [phone, { audio_path: picture.path }, 'audio_path_required'],
    [phone, { attachment_id: picture.id, audio_path: picture.path }, 'audio_format_invalid'],
    [phone, { attachment_id: text.id, audio_path: text.path }, 'audio_format_invalid'],
    [phone, { attachment_id: blip.id, audio_path: blip.path }, 'audio_too_short'],
    [phone, { attachment_id: speech.id, audio_path: speech.path }, 'audio_too_long'],
  ];
  for (const [from, change, msg] of refused) {
    expect(await from.post('/pronunciation/create', { ...draft, ...change })).toMatchObject({ code: 0, msg });
  }
  // None of the refusals may leave an entry behind.
  expect((await list(phone)).total).toBe(0);
});
