/*
 * Builds notes, questions, answers, teams and duel answers for tests. The drafts have defaults
 * that a test overrides field by field, and the writing helpers post them through the API as a
 * given learner, so the same checks apply as for a phone. What they return is the id of the new
 * thing, for use in the next request.
 */
import { encode } from 'fast-png';
import { type OptionKey, optionKeys } from '../../contract/duel';
import type { House } from '../house';
import { catalogueBook, granted } from '../learning/testing';
import type { Caller } from '../testing';

/** Helps tests to post, duel and team up as a phone does. */

export async function uploadedPicture({ uploads }: House, userId: number): Promise<string> {
  // Two by two pixels of three channels need exactly 12 bytes. It is encoded as a real PNG, so the
  // upload gets a readable picture.
  const picture = encode({ width: 2, height: 2, channels: 3, data: new Uint8Array(12) });
  return (await uploads.keep(userId, Buffer.from(picture))).path;
}

/**
 * Later fields win: `aNote({ is_public: 0 })` is the same note, but private.
 */
export const aNote = (fields = {}) => ({
  title: '助词',
  content: 'に表示存在',
  tags: ['语法'],
  is_public: 1,
  ...fields,
});

export const aQuestion = (fields = {}) => ({
  title: '这个词怎么读',
  content: '生憎',
  tag_id: 1,
  images: '[]',
  ...fields,
});

export const aTeam = (fields = {}) => ({
  name: '晨读小队',
  icon: '📖',
  mode: 'daily_words',
  is_public: 1,
  daily_target: 10,
  max_members: 3,
  duration_days: 30,
  ...fields,
});

/**
 * Takes the request still pending, so that callers can pass on the post without awaiting it.
 */
const idOf = async (created: ReturnType<Caller['post']>): Promise<number> =>
  (granted(await created) as { id: number }).id;

export const writeNote = (learner: Caller, fields = {}) => idOf(learner.post('/note/create', aNote(fields)));

export const askQuestion = (learner: Caller, fields = {}) =>
  idOf(learner.post('/qa/questionCreate', aQuestion(fields)));

export const answerTo = (learner: Caller, question: number, content = 'あいにく') =>
  idOf(learner.post('/qa/answerCreate', { question_id: question, content }));

/**
 * The team comes wrapped in `team`, so `idOf` would not find its id.
 */
export const foundTeam = async (learner: Caller, fields = {}): Promise<number> =>
  granted(await learner.post<{ team: { id: number } }>('/team/create', aTeam(fields))).team.id;

/** Saves the words `from` up to `to` of the N5 book as a team round does. */
export async function studyForTeam(house: House, learner: Caller, to: number, from = 0): Promise<void> {
  // `to` is exclusive: from 5 to 10 saves the five words at places 5 to 9. A second call for the
  // same learner needs a `from` where the first ended, or it sends the same words again.
  const book = catalogueBook(house, 'n5');
  const items = house.workbooks
    .words(book)
    .slice(from, to)
    .map((id) => ({ entry_id: id, familiarity: 1, mark_type: 'simple' }));
  granted(await learner.post('/workbook/batchSaveEntryState', { workbook_id: book, items }));
}

/** A letter for the question that the player is on; no phone is told which is right. */
export function duelLetter({ battles }: House, battleId: number, userId: number, right: boolean): OptionKey {
  // The number of answers a player has given is the place of their next question. The battle must
  // exist, the user must play in it and a question must be left, otherwise this throws.
  const { questions, players } = battles.store.find(battleId)!;
  const { rightIndex } = questions[players.find((player) => player.userId === userId)!.answers.length]!;
  // A wrong letter is the one after the right one, going round at the end: with four options and
  // the last one right, (3 + 1) % 4 gives the first.
  return optionKeys[(rightIndex + Number(!right)) % optionKeys.length]!;
}
