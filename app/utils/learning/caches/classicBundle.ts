/*
 * Checks the right options that the server sends for a group, and keeps up to four checked bundles
 * in memory until an exercise takes them. An identity is read from storage and joins the login,
 * the date, the restart generation and the request. `remember` validates a bundle against it and
 * stores the result under preparation token, identity and request; `take` needs the same three, so
 * a change in any of them misses. Callers that wait for the server compare the identity with
 * storage again before they use the answer.
 */
import type { BundleRecord, QuestionRecord } from '../../../../contract/vocabulary/exercise';
import type { KeyValueStore } from '../../../../platform/platform';
import { type FieldsOf, recordOf, textIn, trimmedText } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import { hasRepeats, sameIds } from '../entryIds';
import type { QuestionFields } from '../questions/question';
import { type ClassicGroupRequest, groupRequestKey } from '../groups/groupRequest';
import { getLearningIdentity } from '../learningIdentity';
import { CLASSIC_QUESTION_VERSION } from '../task/learningTask';
import { ExpiringCache, PREPARED_LIFETIME_MS } from './expiringCache';

/** Whose a bundle is, and of which group. */
export interface ClassicBundleIdentity {
  account: string;
  token: string;
  loginEpoch: number;
  date: string;
  /**
   * Of the workbook, as the phone has it stored. A request with a smaller one was made before a
   * restart.
   */
  generation: number;
  /**
   * The request as JSON text, so the words [1, 2] and [2, 1] are two different scopes.
   */
  scope: string;
}

/** The questions of an exercise with their right options, by which the phone judges an answer before the server has it. */
export type ClassicClientBundle = FieldsOf<BundleRecord> & {
  bundle_digest: string;
  questions: QuestionFields[];
};

export interface ValidatedBundle {
  /** A copy of what the server sent. */
  bundle: ClassicClientBundle;
  /** Milliseconds. */
  expires: number;
  /** By question key: the key of the right option, and the question. */
  feedback: Map<string, string>;
  /**
   * May hold questions that `feedback` has no verdict on, since rows are not required for each
   * question.
   */
  byKey: Map<string, QuestionFields>;
}

const MAX_QUESTIONS = 200;
/** The clocks of phone and server differ a little. */
const CLOCK_SLACK_MS = 10_000;
/** A smaller time is in seconds. */
const FIRST_TIME_IN_MS = 1e12;

export function getClassicBundleIdentity(storage: KeyValueStore, request: ClassicGroupRequest): ClassicBundleIdentity {
  const { account, auth, loginEpoch, businessDate, restartGeneration } = getLearningIdentity(
    storage,
    request.workbook_id,
  );
  const scope = groupRequestKey(request);
  // Identities are compared and cached as JSON text, so the order of these fields is part of their
  // value.
  return { account, token: auth, loginEpoch, date: businessDate, generation: restartGeneration, scope };
}

/** Also the scope key of `audioPrefetchCache`. It holds the login token: never store or log it. */
export const bundleIdentityKey = (identity: ClassicBundleIdentity): string => JSON.stringify(identity);

export function isClassicBundleIdentityCurrent(
  identity: ClassicBundleIdentity,
  storage: KeyValueStore,
  request: ClassicGroupRequest,
): boolean {
  // An identity without a login would equal itself in the comparison below, so it is refused
  // first. Generation 1 with a request of generation 0 means that the workbook was restarted
  // since.
  if (!identity.account || !identity.token || identity.generation > request.restart_generation) return false;
  try {
    return bundleIdentityKey(identity) === bundleIdentityKey(getClassicBundleIdentity(storage, request));
  } catch {
    // An identity that cannot be read again counts as changed.
    return false;
  }
}

const isDigest = (value: unknown): value is string => typeof value === 'string' && /^[0-9a-f]{64}$/i.test(value);

/** One bad row voids the whole: the answers are then judged by the server alone. */
export function validateClassicClientBundle(
  value: unknown,
  identity: ClassicBundleIdentity,
  request: ClassicGroupRequest,
  now = Date.now(),
): ValidatedBundle | null {
  const raw = recordOf<BundleRecord>(value);
  if (raw.bundle_version !== 1 || !isDigest(raw.bundle_digest)) return null;
  const expiry = Number(raw.expires_at);
  // 1796098200 becomes 1796098200000, while 1796098200000 stays as it is.
  const expires = expiry < FIRST_TIME_IN_MS ? expiry * 1000 : expiry;
  // Written as a negation so that `NaN`, from a missing or unreadable time, is refused too. The
  // end may lie at most 610 seconds ahead.
  if (!(expires > now && expires <= now + PREPARED_LIFETIME_MS + CLOCK_SLACK_MS)) return null;
  if (!isScopeOf(recordOf(raw.scope), identity, request)) return null;

  // Copied before the maps are built, so that they come from the copy and a later change to the
  // caller's object does not reach the kept bundle.
  const bundle = JSON.parse(JSON.stringify(raw)) as ClassicClientBundle;
  const byKey = readQuestions(bundle.questions, request.entry_ids);
  const feedback = byKey && readFeedback(bundle.feedback, byKey);
  // An empty map is truthy, so a bundle without any verdicts is still valid; only `null` from a
  // reader voids it.
  return byKey && feedback && { bundle, expires, feedback, byKey };
}

function isScopeOf(
  scope: FieldsOf<BundleRecord['scope']>,
  identity: ClassicBundleIdentity,
  request: ClassicGroupRequest,
): boolean {
  // A number missing from the scope counts as 0: without `chapter_id` it matches a request with
  // chapter 0, but without `workbook_id` it does not match workbook 12.
  const numbers = ['workbook_id', 'task_id', 'chapter_id', 'restart_generation'] as const;
  return (
    textIn(scope, 'owner_id') === identity.account &&
    scope.business_date === identity.date &&
    sameIds(scope.entry_ids, request.entry_ids) &&
    numbers.every((name) => Number(scope[name] ?? 0) === request[name]) &&
    scope.source === request.source
  );
}

/**
 * Gives the questions by key, or `null` when the list is empty, longer than `MAX_QUESTIONS` or has
 * one bad entry.
 */
function readQuestions(list: unknown, entryIds: readonly number[]): Map<string, QuestionFields> | null {
  if (!Array.isArray(list) || list.length === 0 || list.length > MAX_QUESTIONS) return null;
  const questions: QuestionFields[] = list.map(recordOf<QuestionFields>);
  const ids = questions.map(({ id }) => positiveId(id));
  const keys = questions.map(({ question_key: key }) => (isDigest(key) ? key : ''));
  // Several questions may be on one word, and a word may have none; only a word from outside the
  // group is refused.
  const areOfGroup = questions.every(({ entry_id: id }) => entryIds.includes(Number(id)));
  if (!areOfGroup || ids.includes(0) || keys.includes('') || hasRepeats(ids) || hasRepeats(keys)) return null;
  return new Map(keys.map((key, at) => [key, questions[at]!]));
}

function readFeedback(rows: unknown, byKey: Map<string, QuestionFields>): Map<string, string> | null {
  if (!Array.isArray(rows)) return null;
  const feedback = new Map<string, string>();
  for (const row of rows.map(recordOf<BundleRecord['feedback'][number]>)) {
    const key = textIn(row, 'question_key');
    const { correct_option: right } = row;
    const question = byKey.get(key);
    // An unfinished question has no option keys, so any verdict on it fails here. Without a
    // verdict it may stay in the bundle.
    if (!question || feedback.has(key) || typeof right !== 'string' || !optionKeysOf(question).includes(right))
      return null;
    feedback.set(key, right);
  }
  return feedback;
}

/** None unless it is a finished question with four options to choose from. */
function optionKeysOf(question: QuestionFields): unknown[] {
  const { options, input_mode: inputMode } = question;
  // Absent fields pass: a missing version becomes `NaN`, which is not smaller than anything, and a
  // missing `pending_generation` is falsy.
  const isChoice =
    !(Number(question.generator_version) < CLASSIC_QUESTION_VERSION) &&
    (!inputMode || inputMode === 'choice') &&
    !Number(question.pending_generation);
  if (!isChoice || !Array.isArray(options) || options.length !== 4) return [];
  const keys = options
    .map(recordOf<QuestionRecord['options'][number]>)
    .map(({ key, text }) => (typeof key === 'string' && trimmedText(text) ? key : ''));
  // One option without a key or text, or a key that comes twice, as in B, B, C, D, leaves the
  // question with no options at all.
  return keys.includes('') || hasRepeats(keys) ? [] : keys;
}

/**
 * The token is stored beside the bundle so that `forget` can find entries without knowing their
 * identity or request.
 */
const bundles = new ExpiringCache<{ token: string; validated: ValidatedBundle }>(4);

/**
 * Contains the login token through the identity, so it must not be stored or logged either.
 */
const cacheKey = (token: string, identity: ClassicBundleIdentity, request: ClassicGroupRequest): string =>
  JSON.stringify([token, identity, groupRequestKey(request)]);

/** Previews of prepared groups, by preparation token, until their exercise takes them. */
export const classicBundleCache = {
  /** Whether the bundle was valid. */
  remember(token: string, identity: ClassicBundleIdentity, request: ClassicGroupRequest, raw: unknown): boolean {
    const validated = validateClassicClientBundle(raw, identity, request);
    // An invalid bundle stores nothing and leaves an earlier one under the same key in place.
    if (validated) bundles.set(cacheKey(token, identity, request), { token, validated }, validated.expires);
    return validated !== null;
  },

  /** Works once. */
  take(token: string, identity: ClassicBundleIdentity, request: ClassicGroupRequest): ValidatedBundle | null {
    const key = cacheKey(token, identity, request);
    const entry = bundles.get(key);
    // Removed as soon as it is read, so a second call gets `null`. A call with another identity or
    // request misses and leaves the entry for its owner.
    bundles.delete(key);
    return entry?.validated ?? null;
  },

  forget: (token: string): void => bundles.deleteWhere((entry) => entry.token === token),

  clear: (): void => bundles.clear(),
};
