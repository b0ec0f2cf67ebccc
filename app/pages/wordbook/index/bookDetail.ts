/*
 * Turns the raw record of a wordbook into the typed shape its page shows, so that the page need
 * not deal with missing fields or differing field names. readBookDetail takes the whole record and
 * hands the creator, the collection flags and each chapter to helpers of their own. The readers
 * keep no state.
 */
import { percentOf } from '../../../../contract/arithmetic';
import type {
  Workbook,
  WorkbookChapter,
  WorkbookCollection,
  WorkbookRow,
} from '../../../../contract/vocabulary/workbook';
import { mediaUrl } from '../../../utils/pictures/mediaUrl';
import { countOf } from '../../../utils/records/numbers';
import { type FieldsOf, isRecord, isSet, recordOf, recordsOf, textIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { isUserMade } from '../../../utils/wordbook/bookFacts';
import { normalizePublicFlag, type PublicState } from './publicState';

export const BUILT_IN_COVER = '/static/images/book-cover.png';

interface Collection {
  /** The page offers to collect the book, or to put it back. */
  isOffered: boolean;
  isCollected: boolean;
}

export interface ChapterRow {
  id: number;
  icon: string;
  name: string;
  count: number;
  percent: number;
  tile: string;
  color: string;
}

/* Older servers have other names for some fields. */

type DetailFields = FieldsOf<Workbook, 'cover_image_full'>;
type CollectionFields = FieldsOf<WorkbookCollection, 'canCollect' | 'isCollected'>;
type ChapterFields = FieldsOf<WorkbookChapter, 'emoji' | 'title' | 'progress'>;

/** A wordbook as its page shows it. */
export interface BookDetail {
  id: number;
  name: string;
  description: string;
  level: string;
  cover: string;
  total: number;
  learned: number;
  /**
   * Null when the server gave no usable count, which is not the same as 0 learners.
   */
  learnerCount: number | null;
  creator: { nickname: string; avatar: string; frame: string } | null;
  /**
   * True only for a user's book that the server also marks as the learner's own.
   */
  isOwnedCustom: boolean;
  isPublic: PublicState;
  isJoined: boolean;
  collection: Collection;
  chapters: ChapterRow[];
}

const chapterIcons = ['👋', '🏠', '🏢', '✈️', '🍜', '📚', '🏥', '🎭', '💼', '🌍'];

const chapterColors = [
  ['#dcfce7', '#15803d'],
  ['#dbeafe', '#2563eb'],
  ['#ffedd5', '#c2410c'],
  ['#ede9fe', '#7c3aed'],
  ['#fce7f3', '#be185d'],
  ['#ccfbf1', '#0f766e'],
  ['#fef3c7', '#a16207'],
  ['#e0e7ff', '#4f46e5'],
] as const;

/**
 * Being collected is read apart from the offer, so a book can show as collected while no offer is
 * made.
 */
export function readCollection(value: unknown): Collection {
  const flags: CollectionFields = recordOf(value);
  return {
    isOffered: isSet(flags, 'available') && isSet(flags, 'can_collect', 'canCollect'),
    isCollected: isSet(flags, 'is_collected', 'isCollected'),
  };
}

/**
 * The position in the list picks the colours, and the icon where the server sends none. The ten
 * icons and eight colour pairs start over, so the chapter at index 10 gets the first icon and the
 * third pair.
 */
function chapterRow(chapter: ChapterFields, at: number): ChapterRow {
  // With no usable total, the percentage falls back to the server's own progress, and to 0 when
  // that is no number.
  const total = countOf(chapter.total);
  const [tile, color] = chapterColors[at % chapterColors.length]!;
  return {
    id: positiveId(chapter.id),
    icon: textIn(chapter, 'emoji') || chapterIcons[at % chapterIcons.length]!,
    name: textIn(chapter, 'name', 'title'),
    count: countOf(chapter.word_count) ?? 0,
    percent: total ? percentOf(countOf(chapter.learned) ?? 0, total) : Number(chapter.progress) || 0,
    tile,
    color,
  };
}

/**
 * A book that is not user-made has no creator to show, even if its record carries one.
 */
function readCreator(record: DetailFields): BookDetail['creator'] {
  if (!isUserMade(record) || !isRecord(record.creator)) return null;
  const creator = recordOf<WorkbookRow['creator']>(record.creator);
  return {
    nickname: textIn(creator, 'nickname') || '词本创建者',
    avatar: mediaUrl(textIn(creator, 'avatar')),
    frame: textIn(creator, 'avatar_frame_url'),
  };
}

export function readBookDetail(record: DetailFields): BookDetail {
  const state = recordOf<WorkbookRow['user_state']>(record.user_state);
  // NaN stands in for missing text, which Number would otherwise turn into 0. It ends as null
  // below, while 7.9 becomes 7 and -5 becomes 0.
  const learners = Number(textIn(record, 'learn_user_count') || NaN);
  return {
    id: positiveId(record.id),
    name: textIn(record, 'title'),
    description: textIn(record, 'description'),
    level: textIn(record, 'level_min', 'level_max'),
    cover: mediaUrl(textIn(record, 'cover_image_full', 'cover_image')),
    total: countOf(record.item_total) ?? 0,
    learned: countOf(state.progress) ?? 0,
    learnerCount: Number.isFinite(learners) ? Math.max(0, Math.trunc(learners)) : null,
    creator: readCreator(record),
    isOwnedCustom: record.source === 'user' && isSet(record, 'is_owner'),
    isPublic: normalizePublicFlag(record.is_public),
    isJoined: isSet(state, 'is_joined'),
    collection: readCollection(record.collection),
    chapters: recordsOf(record.chapters).map(chapterRow),
  };
}

/**
 * An empty book is not completed, though 0 of 0 would pass the second test.
 */
export const isCompleted = ({ total, learned }: BookDetail): boolean => total > 0 && learned >= total;
