/*
 * Connects the addresses for training rounds, team rounds, kana drawings and the walkman with the
 * services of the house. Most handlers only check the body against a schema and pass it on with
 * the learner's id. Saving word states is the exception: one address takes two kinds of batch, and
 * the handler decides between saveTeamRound, which does its work here in a transaction, and
 * trainingResults.save.
 */
import { Type, type Static } from 'typebox';
import {
  type BatchReceipt,
  trainingBatchLimits,
  type TrainingCapabilities,
  type WalkmanPlaylist,
  wordRangeKeys,
} from '../../contract/vocabulary/training';
import { inTransaction } from '../database/database';
import type { House } from '../house';
import type { Routes } from '../http/routes';
import { Id } from '../http/ids';
import { IdOrNone, Whole } from '../learning/schemas';
import { foundIn } from '../workbook/standings';
import { readTrainingBatch } from './batch';

const TeamRound = Type.Object({
  workbook_id: IdOrNone,
  items: Type.Array(
    Type.Object({
      entry_id: Id,
      familiarity: Type.Integer({ minimum: 0, maximum: 5 }),
      mark_type: Type.Literal('simple'),
    }),
    { minItems: 1, maxItems: 200 },
  ),
});

const Playlist = Type.Object({
  workbook_id: IdOrNone,
  range: Type.Enum(wordRangeKeys, { default: 'today' }),
  playlist_size: Type.Integer({ minimum: 1, maximum: 100, default: 15 }),
});

const Drawing = Type.Object({ entry_id: Id, attachment_id: Id, session_id: Whole });

/** A team round has no exercise: a word whose card was read counts as learned. One that has left the book meanwhile keeps no other from that. */
function saveTeamRound(house: House, userId: number, round: Static<typeof TeamRound>): BatchReceipt {
  const { db, workbooks, learnedWords } = house;
  return inTransaction(db, () => {
    const book = workbooks.namedOrCurrent(userId, round.workbook_id || 0);
    // Read inside the transaction, so the words are checked against the same book into which they
    // are then learned.
    const entryIds = foundIn(
      workbooks.words(book.id),
      round.items.map((item) => item.entry_id),
    );
    // Words not found in the book are left out and only counted: of three items with one missing,
    // two are saved and one has failed.
    const items = round.items.filter((item) => entryIds.includes(item.entry_id));
    for (const { entry_id: entryId, ...state } of items)
      learnedWords.learn(userId, book, { entryId, state, flawless: true });
    house.teamProgress.noteWords(userId, entryIds);
    return { saved_count: items.length, failed_count: round.items.length - items.length };
  });
}

export const trainingRoutes: Routes = (api, house) => {
  const { handwriting, trainingResults, walkman } = house;

  api.get('/workbook/trainingCapabilities', async (): Promise<TrainingCapabilities> => ({ atomic_receipt_version: 1 }));

  // Stores nothing: the schema alone answers, and it accepts just the kinds that have a batch
  // limit.
  api.post(
    '/workbook/vocabModeStart',
    { schema: { body: Type.Object({ mode: Type.Enum(Object.keys(trainingBatchLimits), { type: 'string' }) }) } },
    async () => {},
  );

  // Two kinds of batch share the address, so the route itself has no schema.
  api.post('/workbook/batchSaveEntryState', async (request) => {
    const { learner, body } = request;
    // Object() turns null into an empty object, on which the in operator would otherwise throw.
    // One of the two names is enough, so a training batch that lacks the other still gets a
    // training refusal.
    const isTraining = ['client_token', 'training_kind'].some((name) => name in Object(body));
    // A body that is neither kind also ends in readTrainingBatch, which refuses it with
    // training_submission_invalid because it has no client_token.
    return !isTraining && request.validateInput(body, TeamRound)
      ? saveTeamRound(house, learner.id, body as Static<typeof TeamRound>)
      : trainingResults.save(learner.id, readTrainingBatch(body));
  });

  api.post('/workbook/handwritingKanaSubmit', { schema: { body: Drawing } }, async ({ learner, body }) =>
    handwriting.judge(learner.id, body),
  );

  api.post(
    '/workbook/walkmanSessionCreate',
    { schema: { body: Playlist } },
    async ({ learner, body }): Promise<WalkmanPlaylist> => ({
      entries: walkman.playlist(learner.id, body.range, body.workbook_id || 0, body.playlist_size),
    }),
  );

  // Only the last word heard is used, as the server finds the playlist by it.
  api.post(
    '/workbook/walkmanSessionSubmit',
    { schema: { body: Type.Object({ entry_id: IdOrNone }) } },
    async ({ learner, body }) => walkman.played(learner.id, body.entry_id || 0),
  );
};
