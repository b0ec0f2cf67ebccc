/*
 * Keeps two kinds of memory for each learner in key-value storage: the last position in a list,
 * and the questions a list showed when the analysis was opened. Both sit on shelves, single JSON
 * records that are read whole, changed and written back with only the newest entries. What comes
 * out of storage is rebuilt field by field, so old or damaged entries still give complete objects.
 * The learner's id must be above 0, or reads come back empty and writes are refused.
 */
import type { WrongQuestionRow } from '../../../../contract/exam/results';
import type { KeyValueStore } from '../../../../platform/platform';
import { loginKeys, type UserInfo } from '../../login/storedLogin';
import {
  type Fields,
  type FieldsOf,
  isRecord,
  parsed,
  recordOf,
  recordsOf,
  textIn,
  wordIn,
} from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import { safeGetStorage, safeSetStorage } from '../../storage/safeStorage';
import { decodeText } from '../../text/decodeText';
import { decodeHtmlEntities } from '../../text/htmlEntities';
import { codeOf, firstNumber } from '../questions/itemFields';
import { decodeParamTwice } from '../routing/queryParams';

type Storage = Pick<KeyValueStore, 'get' | 'set'>;

/** Where a learner was in one list of the error book. */
export interface WrongResumeRecord {
  /**
   * This id and the two numbers after it are 0 when unknown.
   */
  questionItemId: number;
  questionNo: number;
  wrongId: number;
  /** In the filtered list, from 0. */
  indexInList: number;
  scrollTop: number;
  /** The filter by type of question; "all" without one. */
  activeType: string;
  /** The filters under which the list was opened. */
  parentFilterKey: string;
  sourcePage: 'analysis' | 'detail';
  /**
   * In milliseconds; decides which entries stay when the shelf is full.
   */
  updatedAt: number;
}

export interface WrongBrowseEntry {
  wrongId: number;
  questionItemId: number;
  /** In its session. */
  questionNo: number;
  /** The number under which the list showed it. */
  shownNo: number;
  sessionId: number;
  typeLabel: string;
}

/** The questions that a list showed, so that the analysis steps through just those. */
export interface WrongBrowseContext {
  paperKey: string;
  paperId: number;
  tab: 'special' | 'section';
  sectionCode: string;
  activeType: string;
  parentFilterKey: string;
  entries: WrongBrowseEntry[];
  sessionIds: number[];
  updatedAt: number;
}

/** One record a learner, of which only the newest entries are kept. Nothing is kept for nobody. */
function shelf(name: string, limit: number) {
  const keyOf = (userId: number) => `${name}:u${userId}`;
  return {
    read: (storage: Storage, userId: number): Fields =>
      userId > 0 ? recordOf(parsed(safeGetStorage(storage, keyOf(userId)))) : {},
    // Replaces the learner's whole record, so callers must pass the entries they want to keep
    // along with the new one. False when there is no learner or the storage refuses.
    write(storage: Storage, userId: number, entries: Fields): boolean {
      const timeOf = ([, entry]: [string, unknown]) =>
        firstNumber(recordOf<WrongResumeRecord | WrongBrowseContext>(entry).updatedAt);
      // Sorting before cutting is what drops the oldest entries. Equal times keep the order in
      // which the entries were passed.
      const newest = Object.entries(entries)
        .sort((a, b) => timeOf(b) - timeOf(a))
        .slice(0, limit);
      return userId > 0 && safeSetStorage(storage, keyOf(userId), JSON.stringify(Object.fromEntries(newest)));
    },
  };
}

const positions = shelf('exam_wrong_resume_map_v1', 60);
const contexts = shelf('exam_wrong_browse_ctx_v1', 12);
const skipPromptKey = (userId: number): string => `exam_wrong_resume_skip_prompt_v1:u${userId}`;

/** 0 when nobody is logged in. */
export function wrongResumeUserId(storage: Storage): number {
  const user = recordOf<UserInfo>(parsed(safeGetStorage(storage, loginKeys.userInfo)));
  // Either field may hold the id; `user_id` counts when `id` is empty or 0.
  return positiveId(user.id || user.user_id);
}

export function wrongResumeContextKey(list: {
  tab?: string;
  paperId?: unknown;
  sessionId?: unknown;
  sectionCode?: string;
  title?: string;
}): string {
  // A paper outranks a session, and a session outranks a title: paper '12' with session 99 gives
  // 'section:paper:12'. The section code counts only in the 'special' tab, where an empty list
  // gives 'special:title:unknown:all'.
  const paperId = positiveId(list.paperId);
  const sessionId = positiveId(list.sessionId);
  const withoutPaper = sessionId ? `session:${sessionId}` : `title:${list.title?.trim() || 'unknown'}`;
  const base = paperId ? `paper:${paperId}` : withoutPaper;
  return list.tab === 'special' ? `special:${base}:${codeOf(list.sectionCode) || 'all'}` : `section:${base}`;
}

/**
 * Serves stored entries and fresh patches alike, so both end up within the same ranges.
 */
function readRecord(entry: FieldsOf<WrongResumeRecord>): WrongResumeRecord {
  // Negative amounts and those that are not finite numbers become 0.
  const amount = (name: keyof WrongResumeRecord) =>
    Number.isFinite(Number(entry[name])) ? Math.max(0, Number(entry[name])) : 0;
  return {
    questionItemId: positiveId(entry.questionItemId),
    questionNo: positiveId(entry.questionNo),
    wrongId: positiveId(entry.wrongId),
    indexInList: Math.floor(amount('indexInList')),
    scrollTop: Math.round(amount('scrollTop')),
    activeType: wordIn(entry, 'activeType') || 'all',
    parentFilterKey: textIn(entry, 'parentFilterKey'),
    sourcePage: entry.sourcePage === 'analysis' ? 'analysis' : 'detail',
    updatedAt: amount('updatedAt'),
  };
}

export function readWrongResume(storage: Storage, userId: number, key: string): WrongResumeRecord | null {
  // Writing and clearing trim the key too; all three must agree or an entry would not be found
  // again.
  const entry = positions.read(storage, userId)[key.trim()];
  return isRecord<WrongResumeRecord>(entry) ? readRecord(entry) : null;
}

/** What the patch leaves out stays as it was. A write that fails only costs the resume. */
export function writeWrongResume(
  storage: Storage,
  userId: number,
  key: string,
  patch: Partial<WrongResumeRecord>,
): WrongResumeRecord | null {
  // Written as a negation so that NaN is refused too.
  if (!(userId > 0) || !key.trim()) return null;
  // An undefined value would otherwise overwrite the stored one in the spread below.
  const given = Object.fromEntries(Object.entries(patch).filter(([, value]) => value !== undefined));
  // The time comes last, so the stored one is not carried over: without a time in the patch the
  // entry counts as new.
  const record = readRecord({
    ...readWrongResume(storage, userId, key),
    ...given,
    updatedAt: patch.updatedAt || Date.now(),
  });
  // The record is returned whether or not this write succeeds.
  positions.write(storage, userId, { ...positions.read(storage, userId), [key.trim()]: record });
  return record;
}

export function clearWrongResume(storage: Storage, userId: number, key: string): boolean {
  if (!(userId > 0) || !key.trim()) return false;
  const { [key.trim()]: cleared, ...others } = positions.read(storage, userId);
  // Nothing stored under the key counts as cleared, without a write.
  return cleared === undefined || positions.write(storage, userId, others);
}

/** Whether the learner wants to be taken to the last position without being asked. */
export const readWrongResumeSkipPrompt = (storage: Storage, userId: number): boolean =>
  userId > 0 && ['1', 'true'].includes(String(safeGetStorage(storage, skipPromptKey(userId))));

export const writeWrongResumeSkipPrompt = (storage: Storage, userId: number, skip: boolean): boolean =>
  userId > 0 && safeSetStorage(storage, skipPromptKey(userId), skip ? '1' : '0');

/** An entry as it is stored, or the row of a list that is to become one. */
type EntryFields = FieldsOf<WrongBrowseEntry | Pick<WrongQuestionRow, 'id' | 'question_item_id' | 'qn' | 'session_id'>>;

/**
 * Takes a stored context or a list's fresh rows: each field tries the stored name first, then the
 * row's. Entries with neither an item id nor a question number are dropped, as they could not be
 * told apart. The session ids are derived again from what remains, once each and without 0.
 */
function readContext(context: FieldsOf<WrongBrowseContext>): WrongBrowseContext {
  const entries = recordsOf<EntryFields>(context.entries)
    .map((row) => ({
      wrongId: positiveId(row.wrongId || row.id),
      questionItemId: positiveId(row.questionItemId || row.question_item_id),
      questionNo: positiveId(row.questionNo || row.qn),
      shownNo: positiveId(row.shownNo || row.qn),
      sessionId: positiveId(row.sessionId || row.session_id),
      typeLabel: textIn(row, 'typeLabel'),
    }))
    .filter(({ questionItemId, questionNo }) => questionItemId || questionNo);
  return {
    paperKey: textIn(context, 'paperKey'),
    paperId: positiveId(context.paperId),
    tab: context.tab === 'special' ? 'special' : 'section',
    sectionCode: textIn(context, 'sectionCode'),
    activeType: textIn(context, 'activeType') || 'all',
    parentFilterKey: textIn(context, 'parentFilterKey'),
    entries,
    sessionIds: [...new Set(entries.map(({ sessionId }) => sessionId))].filter(Boolean),
    updatedAt: firstNumber(context.updatedAt),
  };
}

export function readWrongBrowseContext(storage: Storage, userId: number, key: string): WrongBrowseContext | null {
  const context = recordOf<WrongBrowseContext>(contexts.read(storage, userId)[key.trim()]);
  // A context without a list of entries counts as not found; an empty list is still a context.
  return Array.isArray(context.entries) ? readContext(context) : null;
}

/** `entries` are the rows that the list shows. Gives the key for the analysis page's address; empty when nothing was stored. */
export function writeWrongBrowseContext(
  storage: Storage,
  userId: number,
  list: Partial<Omit<WrongBrowseContext, 'entries' | 'sessionIds' | 'updatedAt'>> & { entries: readonly object[] },
): string {
  // The slice skips the leading '0.' of the random fraction, and the padding keeps six characters
  // when it is short: 0.5 is '0.i' and gives 'i00000'.
  const key = `wb_${Date.now()}_${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`;
  const context = readContext({ ...list, updatedAt: Date.now() });
  // The new context goes first so that, at equal times, the cut to 12 drops an older one.
  return contexts.write(storage, userId, { [key]: context, ...contexts.read(storage, userId) }) ? key : '';
}

/**
 * Repeats and invalid ids go before the cut, so they don't use up the limit: '3%252C4,3,0,-1,2.5'
 * gives 3 and 4.
 */
export const parseIdListParam = (value: unknown, most = 200): number[] =>
  [...new Set(decodeParamTwice(value).split(',').map(positiveId))].filter(Boolean).slice(0, most);

/**
 * Percent signs are decoded first because they may hide an entity: 'A%26amp%3BB' becomes
 * 'A&amp;B', then 'A&B'.
 */
export const decodeTitleParam = (value: string | undefined): string => decodeHtmlEntities(decodeText(value));
