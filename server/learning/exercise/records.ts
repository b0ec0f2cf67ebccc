/*
 * Turns a session and its queue of turns into the records that the app receives. Nothing is stored
 * here: each record is worked out from the queue, the scope and the occasion. One key per question
 * ties a question record to its feedback in the bundle. The bundle holds the right options of all
 * its questions, whereas a question record shows its own only once it has been answered.
 */
import {
  optionLetters,
  type AnswerReceipt,
  type BundleRecord,
  type ExerciseScope,
  type QuestionRecord,
  type SessionRecord,
  type WordResultRecord,
} from '../../../contract/vocabulary/exercise';
import { businessDay, seconds, type Clock } from '../../clock';
import { clipUrl } from '../../speech/routes';
import type { Session } from './exerciseSessions';
import { PREPARED_FOR_SECONDS } from './preparedGroups';
import { digestOf, isRight, OWN_QUESTIONS, type Turn } from './queues';

/** What an answer depends on beside the session. */
export interface Occasion {
  clock: Clock;
  /** Where the phone reaches this server: recordings go out with their whole address. */
  origin: string;
}

/** The app takes no larger bundle; beyond it, it asks the server for each verdict. */
const MAX_BUNDLE_QUESTIONS = 200;

const flag = (isSet: boolean): 0 | 1 => (isSet ? 1 : 0);

/** Of what the learner sees alone: a key that held the answer could be tried against the four letters. */
const keyOf = ({ no, entryId, type, question }: Turn): string =>
  digestOf([no, entryId, type, question.prompt, question.context, question.options]);

/**
 * A turn without an answer goes out without the three answer fields, so the right letter isn't
 * given away early. Attempts 1 and 2 are of stage 'initial'; from attempt 3 on a turn counts as
 * practice and as a makeup question.
 */
function questionRecord(turn: Turn, { origin }: Occasion): QuestionRecord {
  const { no, question, answer } = turn;
  return {
    id: no,
    question_no: no,
    question_key: keyOf(turn),
    entry_id: turn.entryId,
    question_type: turn.type,
    stage: turn.attempt > OWN_QUESTIONS ? 'practice' : 'initial',
    generator_version: 3,
    question_content_revision: turn.revision,
    prompt: question.prompt,
    context_zh: question.context,
    options: question.options.map((text, index) => ({ key: optionLetters[index]!, text })),
    audio_url: question.clip ? clipUrl(origin, question.clip) : '',
    input_mode: 'choice',
    is_makeup_question: flag(turn.attempt > OWN_QUESTIONS),
    attempt_no: turn.attempt,
    single_type_pair: flag(turn.isSingleTypePair),
    answered: flag(answer !== undefined),
    ...(answer && { user_answer: answer, correct_answer: question.correct, is_correct: flag(isRight(turn)) }),
  };
}

/** Every wrong answer adds a question, so a word with none left open has two right answers. */
export function wordResult(queue: Turn[], entryId: number): WordResultRecord {
  const turns = queue.filter((turn) => turn.entryId === entryId);
  // An open turn has no answer and so never equals the right letter. With one right, one wrong and
  // one open turn a word has question_count 3, answered 2 and right 1, and stays pending; a right
  // third answer makes it passed.
  const right = turns.filter(isRight).length;
  const hasPassed = right >= OWN_QUESTIONS;
  return {
    entry_id: entryId,
    status: hasPassed ? 'passed' : 'pending',
    question_count: turns.length,
    answered: turns.filter(({ answer }) => answer).length,
    right,
    applied: flag(hasPassed),
  };
}

/**
 * The digest covers the question keys in queue order. An answer leaves it as it was, because keys
 * hold no answer, but an added makeup question changes it. The expiry counts from the moment the
 * bundle is built, not from when its questions were made.
 */
export function bundleRecord(userId: number, scope: ExerciseScope, queue: Turn[], occasion: Occasion): BundleRecord {
  return {
    bundle_version: 1,
    bundle_digest: digestOf(queue.map(keyOf)),
    expires_at: seconds(occasion.clock) + PREPARED_FOR_SECONDS,
    scope: { ...scope, owner_id: userId, business_date: businessDay(occasion.clock) },
    questions: queue.map((turn) => questionRecord(turn, occasion)),
    feedback: queue.map((turn) => ({ question_key: keyOf(turn), correct_option: turn.question.correct })),
  };
}

/**
 * Gives false instead of a bundle when the session has none or the queue has outgrown the limit.
 * Spreading false adds no field, so client_bundle is then absent altogether.
 */
const bundleOf = ({ hasBundle, userId, scope, queue }: Session, occasion: Occasion) =>
  hasBundle && queue.length <= MAX_BUNDLE_QUESTIONS && { client_bundle: bundleRecord(userId, scope, queue, occasion) };

export function sessionRecord(
  session: Session,
  content: { revision: string; unspoken: number[] },
  occasion: Occasion,
): SessionRecord {
  const { scope, queue } = session;
  // The first turn without an answer, as an index from 0. If 4 of 10 turns are answered in order,
  // this is 4; if none is open, it is -1 and the progress below stays on the last turn, 9.
  const open = queue.findIndex(({ answer }) => !answer);
  return {
    ...scope,
    session_id: session.id,
    status: session.status,
    client_token: session.clientToken,
    started_at: session.startedAt,
    content_revision: content.revision,
    progress: { current_index: open < 0 ? queue.length - 1 : open },
    generated_entry_ids: scope.entry_ids,
    skipped: [],
    unavailable: content.unspoken.map((id) => ({
      entry_id: id,
      question_type: 'dictation',
      reason: 'approved_audio_missing',
    })),
    word_results: Object.fromEntries(scope.entry_ids.map((id) => [id, wordResult(queue, id)])),
    questions: queue.map((turn) => questionRecord(turn, occasion)),
    ...bundleOf(session, occasion),
  };
}

/** Follows from the queue alone, so that an answer which is sent again gets its receipt again. */
export function answerReceipt(session: Session, turn: Turn, occasion: Occasion): AnswerReceipt {
  const { queue, scope } = session;
  // Counts open turns as wrong too, so the place worked out from it holds only if all earlier
  // turns have been answered.
  const wrongBefore = queue.filter((other) => other.no < turn.no && !isRight(other)).length;
  // Makeup turns follow the own questions in the order of the wrong answers. With 3 words and
  // turns 2 and 5 wrong, turn 2 finds index 6 and turn 5 finds 6 + 1 = 7, which is the turn with
  // no 8.
  const makeup = isRight(turn) ? undefined : queue[scope.entry_ids.length * OWN_QUESTIONS + wrongBefore];
  return {
    answer: {
      session_id: session.id,
      question_id: turn.no,
      entry_id: turn.entryId,
      correct_answer: turn.question.correct,
      is_right: flag(isRight(turn)),
    },
    word_result: wordResult(queue, turn.entryId),
    appended_questions: makeup ? [questionRecord(makeup, occasion)] : [],
    ...(makeup && bundleOf(session, occasion)),
  };
}
