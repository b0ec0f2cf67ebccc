import type { EntryDetailRecord, EntryPart } from '../../../../contract/dictionary';
import { buildFromDetail, type DetailFields, type WordCardRecord } from '../../../utils/dictionary/wordCard';
import { audioPrefetchCache } from '../../../utils/learning/caches/audioPrefetch';
import type { ClassicWord } from '../../../utils/learning/groups/classicWord';
import { PAGE_CHANGED } from '../../../utils/learning/learningIdentity';
import { readErrorMessage } from '../../../utils/learning/task/errorMessage';
import { recordsOf, wordIn } from '../../../utils/records/fields';
import { refreshWordStar, sinceStarred } from '../../../utils/wordbook/wordStar';
import { presentWord, type SoundingRound } from './cardAudio';
import { type CollectingRound, hideFavToast } from './favorites';
import { fetchPreparedGroup, type PreparingRound, scheduleClassicBackgroundAssets } from './preparation';
import {
  captureClassicLoadIdentity,
  type ClassicLoadIdentity,
  currentWord,
  isCurrentClassicLoad,
  isSuperseded,
} from './round';
import { fetchClassicTaskDetail, requestEntryDetail } from './taskAssets';

export const cardState = () => ({
  showKana: true,
  showRomaji: true,
  /** Answers for an older card are dropped. */
  classicDetailSequence: 0,
  /** Under which the card that is shown was loaded. */
  displayedIdentity: null as ClassicLoadIdentity | null,
});

type CardRound = PreparingRound & SoundingRound & CollectingRound & ReturnType<typeof cardState>;

/** The entry as a study card shows it: one part of speech, no level, and the readings that the learner wants to see. */
function buildClassicCard(
  detail: DetailFields,
  entryId: number,
  { showKana, showRomaji }: Pick<CardRound, 'showKana' | 'showRomaji'>,
): WordCardRecord {
  const card = buildFromDetail(detail, entryId);
  const { activePosId: id, pos } = card;
  const part = recordsOf<EntryPart>(detail.pos_list).find((row) => Number(row.id) === id);
  return {
    ...card,
    kana: showKana ? card.kana : '',
    romaji: showRomaji ? card.romaji : '',
    pitch: wordIn(part ?? {}, 'pitch') || card.pitch,
    levelLabel: '',
    posOptions: pos ? [{ id, pos, label: pos }] : [],
  };
}

const plainCard = ({ id, word }: ClassicWord): WordCardRecord =>
  buildFromDetail({ entry: { headword: word } satisfies Partial<EntryDetailRecord['entry']> }, id);

function show(round: CardRound, card: WordCardRecord): void {
  round.detailCache.set(round.currentIndex, card);
  round.wordData = sinceStarred(card.entryId, card);
  // The detail may be old, or have come with the task.
  if (card.entryId) refreshWordStar(card.entryId, round.wordData).catch(() => {});
}

/** Shows and speaks the card of the current word. */
export async function loadDetail(round: CardRound): Promise<void> {
  const sequence = ++round.classicDetailSequence;
  const identity = captureClassicLoadIdentity(round);
  const word = currentWord(round);
  round.loadingWord = false;
  if (!word) return;
  if (round.favToast?.entryId !== word.id) hideFavToast(round);

  let card = cardAtHand(round, word);
  let failure: unknown;
  if (!card) {
    round.loadingWord = true;
    try {
      card = buildClassicCard(await fetchDetail(round, word.id, identity), word.id, round);
    } catch (error) {
      failure = error;
    }
    if (round.classicDetailSequence !== sequence || currentWord(round) !== word || isSuperseded(round, identity))
      return;
    round.loadingWord = false;
    if (failure) console.error('[classic] 词条详情加载失败', failure);
    if (!isCurrentClassicLoad(round, identity)) return fail(round, PAGE_CHANGED);
  }
  // A task's word is about to be asked, so its meaning must be seen; any other can be shown by its name.
  if (!card && round.useDailyTask) return fail(round, readErrorMessage(failure, '词条详情加载失败，请重新加载'));

  show(round, card ?? plainCard(word));
  round.listError = '';
  round.displayedIdentity = identity;
  presentWord(round);
  scheduleClassicBackgroundAssets(round);
}

function cardAtHand(round: CardRound, word: ClassicWord): WordCardRecord | undefined {
  const built = round.detailCache.get(round.currentIndex);
  if (built || !word.id) return built ?? plainCard(word);
  const detail = round.taskAssets?.details.get(word.id);
  return detail && buildClassicCard(detail, word.id, round);
}

const fetchDetail = (round: CardRound, entryId: number, identity: ClassicLoadIdentity): Promise<DetailFields> =>
  round.taskAssets
    ? fetchClassicTaskDetail(round, entryId, round.taskAssets, identity)
    : requestEntryDetail(round, entryId, { silent: false });

function fail(round: CardRound, text: string): void {
  round.wordData = null;
  round.listError = text;
}

/** For a learner who comes back to the page: a card that came with the task, or is of another login or day, is fetched anew. */
export function showCardAgain(round: CardRound): void {
  const word = currentWord(round);
  if (!word) return;
  const { taskAssets: assets, displayedIdentity: shownFor } = round;
  const cameWithTask = assets?.bundledDetailIds.delete(word.id);
  if (cameWithTask || (shownFor && !isCurrentClassicLoad(round, shownFor))) {
    round.detailCache.delete(round.currentIndex);
    assets?.details.delete(word.id);
    assets?.pendingDetails.delete(word.id);
  }
  void loadDetail(round);
}

/** Takes in an entry that was corrected on the server. All that was fetched before may be as old. */
export async function refreshCard(round: CardRound, mayApply: () => boolean): Promise<boolean> {
  const word = currentWord(round);
  if (!word) return false;
  const detail = await requestEntryDetail(round, word.id);
  if (!mayApply() || currentWord(round) !== word || !detail.entry) return false;

  round.detailCache.clear();
  round.taskAssets?.pendingDetails.clear();
  round.taskAssets?.details.clear();
  round.taskAssets?.details.set(word.id, detail);
  show(round, buildClassicCard(detail, word.id, round));
  audioPrefetchCache.clear();
  void fetchPreparedGroup(round);
  return true;
}
