/*
 * Shows the dictionary's card for a word, and closes it or leads on to the word's full page.
 * Opening silences the question audio, puts a loading card into `exercise.wrongCard`, and then
 * fills it from a kept card, a load under way or a new request. Kept cards and running loads live
 * together in `exercise.wrongCardCache`, which is replaced as a whole when its key changes.
 */
import { platform } from '../../../../../platform/current';
import { dictionaryApi } from '../../../../api/dictionaryApi';
import { haptics } from '../../../../utils/haptics';
import { pageAddress } from '../../../../utils/navigation/pageAddress';
import { pageOpenFailed } from '../../../../utils/navigation/pageOpenFailed';
import { positiveId } from '../../../../utils/records/positiveId';
import { ExpiringCache } from '../../../../utils/learning/caches/expiringCache';
import type { Exercise, WrongCardCache } from '../exercise';
import { buildWrongWordCard, emptyWrongWordCard, type WrongWordCard } from '../wrongWordCard';
import { stopQuestionAudio } from './questionAudio';

const MAX_CARDS = 24;
const CARD_LIFETIME_MS = 30_000;

/** The book's own material is asked for only with a word that is known to be in it. */
function wrongCardWorkbookParams({ context }: Exercise, entryId: number): { workbook_id?: number } {
  const book = positiveId(context.workbook_id);
  return book && context.entry_ids.includes(entryId) ? { workbook_id: book } : {};
}

/** Cards are kept only for one learner, session and state of the content. */
function wrongWordCardCache(exercise: Exercise): WrongCardCache {
  const { sessionId, context, host } = exercise;
  const owner = [exercise.captureClassicAnswerIdentity(), sessionId, context.workbook_id, host.liveLearningRevision];
  const key = JSON.stringify(owner);
  // Replacing the whole object, rather than emptying it, leaves an older load writing into maps
  // that nobody reads any more, and lets `openWrongWordCard` notice the change by identity.
  if (exercise.wrongCardCache?.key !== key)
    exercise.wrongCardCache = { key, cards: new ExpiringCache(MAX_CARDS), loads: new Map() };
  return exercise.wrongCardCache;
}

async function fetchWrongWordCard(exercise: Exercise, entryId: number, cache: WrongCardCache): Promise<WrongWordCard> {
  // Two openings of one word share a single request while it runs. A failed load leaves no card
  // behind, so the next opening asks again.
  const known = cache.cards.get(String(entryId)) ?? cache.loads.get(entryId);
  if (known) return known;
  const load = dictionaryApi
    .getEntryDetail(entryId, wrongCardWorkbookParams(exercise, entryId))
    .then(({ data }) => {
      const card = buildWrongWordCard(data, entryId);
      cache.cards.set(String(entryId), card, Date.now() + CARD_LIFETIME_MS);
      return card;
    })
    .finally(() => cache.loads.delete(entryId));
  // The `finally` callback cannot run before this synchronous step, so the load is entered first
  // and removed after it settles.
  cache.loads.set(entryId, load);
  return load;
}

export async function openWrongWordCard(exercise: Exercise, entryId: number): Promise<void> {
  if (!entryId || !exercise.pageVisible || !exercise.isRunning) return;
  const isNewest = exercise.wrongCardRequests.begin();
  const identity = exercise.captureClassicAnswerIdentity();
  const cache = wrongWordCardCache(exercise);
  // Hiding the page sets the cache to null, so a late answer fails here even if no other card was
  // opened.
  const isCurrent = (): boolean =>
    isNewest() && exercise.wrongCardCache === cache && exercise.isCurrentClassicAnswer(identity);
  // The base for all three states: spreading it again later sets `loading` back to false and
  // clears the error.
  const opened = { ...emptyWrongWordCard(entryId), visible: true };

  stopQuestionAudio(exercise);
  exercise.wrongCard = { ...opened, loading: true };
  try {
    const card = await fetchWrongWordCard(exercise, entryId, cache);
    if (isCurrent()) exercise.wrongCard = { ...opened, ...card };
  } catch (failure) {
    if (!isCurrent()) return;
    console.error('[exercise] wrong word card load failed', failure);
    exercise.wrongCard = { ...opened, error: '词卡暂时加载失败，可重新加载后再查看。' };
  }
}

/** A card that is still on its way is not shown. */
export function resetWrongWordCard(exercise: Exercise): void {
  exercise.wrongCardRequests.drop();
  exercise.wrongCard = emptyWrongWordCard();
}

export function closeWrongWordCard(exercise: Exercise): void {
  if (!exercise.wrongCard.visible) return;
  haptics.light();
  resetWrongWordCard(exercise);
}

export function openWrongWordDetail(exercise: Exercise): void {
  // Read before closing, because closing puts an empty card with entry id 0 in its place.
  const { entryId } = exercise.wrongCard;
  if (!entryId) return;
  closeWrongWordCard(exercise);
  const query = { id: entryId, ...wrongCardWorkbookParams(exercise, entryId) };
  platform.nav.push(pageAddress('/pages/word/detail', query)).catch(pageOpenFailed);
}
