/*
 * Builds a deck of cards from what the page before handed over, and writes a deck out as text. The
 * request merges the address, the ticked ids left in storage and the drill settings; the fetch
 * then reads rows and dashboard, picks the cards and orders them. Taking the request empties the
 * stored ticks, so its result has to be kept for the fetch.
 */
import type { KeyValueStore, PageQuery } from '../../../../platform/platform';
import type { DrillSettings } from '../../../utils/learning/drillSettings';
import { parseEntryIds } from '../../../utils/learning/entryIds';
import { wellKnownLast } from '../../../utils/learning/groups/wordOrder';
import { learningKeys } from '../../../utils/learning/storageKeys';
import { idInAddress } from '../../../utils/records/positiveId';
import { shuffled } from '../../../utils/lists/shuffled';
import { safeGetStorage, safeRemoveStorage } from '../../../utils/storage/safeStorage';
import { readDashboard, todaysProgress } from '../../../utils/training/sources/readers';
import { readRangeRows } from '../../../utils/training/selection/wordRanges';
import { MOST_WORDS } from '../../../utils/training/selection/wordSelection';
import { type CardWord, toCardWord } from '../../../utils/training/trainingWord';

type Settings = Partial<DrillSettings> | null;

export interface DeckRequest {
  /** Without one the deck is the beginning of the book. */
  range: string;
  /**
   * Limits the deck only where no ticked word is found; ticked words are all kept.
   */
  reqCount: number;
  workbookId: string;
  /** Ticked on the page before. */
  selectedEntryIds: number[];
  /** Where the count of today's words begins, if the page before knows it. */
  learned: number | null;
}

/**
 * Stands in when neither the address nor the settings yield a usable count, 0 included.
 */
const DEFAULT_CARDS = 20;

/** The ticks are read once: a deck that is opened again by its address has none. */
export function takeDeckRequest(query: PageQuery, storage: KeyValueStore, settings: Settings): DeckRequest {
  const handed = safeGetStorage(storage, learningKeys.flashcardEntries);
  safeRemoveStorage(storage, learningKeys.flashcardEntries);
  return {
    range: query['range'] || 'all',
    reqCount: idInAddress(query['count'] || String(settings?.batchSize)) || DEFAULT_CARDS,
    workbookId: query['workbook_id'] ?? '',
    selectedEntryIds: Array.isArray(handed) ? parseEntryIds(handed) : [],
    learned: query['learned'] ? idInAddress(query['learned']) : null,
  };
}

export async function fetchDeck(
  { range, reqCount, workbookId: askedBookId, selectedEntryIds: ids, learned }: DeckRequest,
  settings: Settings,
): Promise<{ words: CardWord[]; workbookId: string; learnedToday: number }> {
  // With ticks the read goes up to MOST_WORDS, because a ticked word may stand far down: one at
  // place 150 would be missed by a read of 20. Both reads start together, and the deck fails if
  // either does.
  const [{ rows, workbookId }, dashboard] = await Promise.all([
    readRangeRows(range, askedBookId, ids.length > 0 ? MOST_WORDS : reqCount),
    readDashboard(askedBookId),
  ]);
  const fetched = rows.map(toCardWord);
  const selected = fetched.filter(({ id }) => ids.includes(id));
  // Ticks that match no row fall back to the first `reqCount` rows rather than an empty deck.
  // Matches keep the order of the rows, not that of the ticks.
  let words = selected.length > 0 ? selected : fetched.slice(0, reqCount);
  if (settings?.shuffle) words = shuffled(words);
  // Has to follow the shuffle, which would otherwise scatter the well-known words again.
  if (settings?.errorFirst) words = wellKnownLast(words);
  return { words, workbookId, learnedToday: learned ?? todaysProgress(dashboard).learned };
}

/**
 * An empty kana takes its brackets away with it, and trim removes the spaces left by an empty
 * `cn`.
 */
export const deckAsText = (words: readonly CardWord[]): string =>
  words.map(({ jp, kana, cn }, at) => `${at + 1}. ${jp}${kana && `（${kana}）`}  ${cn}`.trim()).join('\n');
