/*
 * Brings the level names of listening material down to the known levels, and supplies the labels,
 * tabs and fallback values that the lists share.
 */
import { isListenLevel, type ListenLevel, listenLevelLabels } from '../../../../contract/listening';
import type { ListenSize } from '../../../../contract/listeningAnswers';
import type { FieldsOf } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import { textOf } from '../../text/textOf';

export const FALLBACK_THUMB = '/static/images/article-thumb-1.png';

/**
 * The keys are in lower case because the name is lowered before it is looked up.
 */
const otherNames: Readonly<Record<string, ListenLevel>> = {
  mid: 'normal',
  intermediate: 'normal',
  中级: 'normal',
  advanced: 'hard',
  高级: 'hard',
};

/** Whatever is not known to be harder is easy. */
export function normalizeLevel(value: unknown): ListenLevel {
  const name = textOf(value).trim().toLowerCase();
  if (isListenLevel(name)) return name;
  // The own-property test keeps a word such as "constructor" from finding something on the
  // object's prototype. " Advanced " is trimmed and lowered first and gives "hard".
  return Object.hasOwn(otherNames, name) ? otherNames[name]! : 'easy';
}

export const levelLabel = (value: unknown): string => listenLevelLabels[normalizeLevel(value)];

/**
 * "all" is not a level; it stands before the real ones.
 */
export const levelTabs = [
  { key: 'all', title: '全部' },
  ...Object.entries(listenLevelLabels).map(([key, title]) => ({ key, title })),
];

/**
 * Rounded up and at least one: 13 sentences give 3 minutes, 0 give 1.
 */
const SENTENCES_A_MINUTE = 6;

/** For material whose length the server does not tell. */
export const minutesFor = (sentences: number): number => Math.max(1, Math.ceil(sentences / SENTENCES_A_MINUTE));

/**
 * A count of 0 falls through to the second field.
 */
export const sentenceCountIn = (row: FieldsOf<ListenSize, 'sentence_count'>): number =>
  positiveId(row.count) || positiveId(row.sentence_count);
