/*
 * Two slots on the round hold the work: `groupPreparation` for the group being studied and
 * `nextGroupPreparation` for the one after it. A settled card schedules the current group, which
 * is taken over from the other slot, from the task or from the warm-up where possible, and
 * otherwise requested under a new token. When the exercise reports a group as answered, the
 * following one is requested into the second slot. Background work checks that its own object
 * still sits in a slot, so emptying or refilling a slot is what stops it. The exercise then asks
 * for the token that its group was prepared under.
 */
import { markRaw, nextTick } from 'vue';
import type { EntryDetailRecord } from '../../../../contract/dictionary';
import type { ApiEnvelope } from '../../../../contract/envelope';
import { platform } from '../../../../platform/current';
import { workbookApi } from '../../../api/workbookApi';
import { storedWordAudioUrl } from '../../../utils/audio/wordAudioUrl';
import { readStoredAudio } from '../../../utils/dictionary/wordExample';
import { audioPrefetchCache } from '../../../utils/learning/caches/audioPrefetch';
import {
  bundleIdentityKey,
  classicBundleCache,
  getClassicBundleIdentity,
  isClassicBundleIdentityCurrent,
} from '../../../utils/learning/caches/classicBundle';
import { prefetchClassicPreview } from '../../../utils/learning/caches/previewPrefetch';
import { newPreparationToken } from '../../../utils/learning/clientToken';
import { entryIdsOf, sameIds } from '../../../utils/learning/entryIds';
import { groupRequestKey } from '../../../utils/learning/groups/groupRequest';
import type { GroupAnsweredEvent } from '../../../utils/learning/groups/handOver';
import type { ClassicInterleavePlan } from '../../../utils/learning/groups/interleavePlan';
import { matchTaskClassicPreparation } from '../../../utils/learning/groups/preparedGroup';
import {
  classicPrepareRegistry,
  isGroupPrepared,
  sendGroupPreparation,
} from '../../../utils/learning/groups/prepareRegistry';
import { orderAsSent } from '../../../utils/learning/sortPreference';
import {
  claimInterleavePreparation,
  type RunningGroupPreparation,
} from '../../../utils/learning/warmup/nextGroupWarmup';
import { captureRequestIdentity } from '../../../utils/login/identity';
import { recordOf } from '../../../utils/records/fields';
import {
  classicGroupPreparationScope,
  type ClassicPreparationScope,
  classicPreparationScopeAt,
  groupStart,
} from './groups';
import { progressKeyOf, readLocalProgress, warmedInterleave } from './progress';
import { captureClassicLoadIdentity, currentWord, taskIdOf } from './round';
import { fetchClassicTaskDetail, type RoundWithAssets } from './taskAssets';

/*
 * While the learner reads cards, the server makes the questions of their group, and the next cards are fetched. None of it is needed: what
 * has not arrived in time is asked for when its turn comes.
 */

const CARDS_AHEAD = 2;

interface ClassicGroupPreparation extends ClassicPreparationScope {
  /**
   * Goes from `queued` to `pending` when the answer is being awaited, then to `ready` or `failed`.
   * A group that was found prepared starts at `ready`, and no request is sent for it.
   */
  status: 'queued' | 'pending' | 'ready' | 'failed';
  token: string;
}

export const preparationState = () => ({
  groupPreparation: null as ClassicGroupPreparation | null,
  /** Of the group after the one that is in the exercise. */
  nextGroupPreparation: null as ClassicGroupPreparation | null,
  /** The token whose bundle and sounds the exercise is about to take: they outlive the hiding of the page. */
  bundleTransfer: '',
  cardPrefetch: null as { key: string } | null,
});

export type PreparingRound = RoundWithAssets & ReturnType<typeof preparationState>;

/** Never within the tap that changed the card: the card is drawn first. */
function afterDrawing(step: () => unknown): void {
  // `nextTick` waits for Vue to update the view, and the timer then yields so that it can be
  // painted. The round may change in between, so the steps passed in check it again.
  void nextTick(() => setTimeout(step));
}

const isAtEase = (round: PreparingRound): boolean => round.pageVisible && !round.listLoading && !round.listError;

/**
 * `wordData` can still hold the card before this one, so the ids are compared as well.
 */
const showsCurrentWord = (round: PreparingRound): boolean =>
  !round.loadingWord && round.wordData !== null && round.wordData.entryId === currentWord(round)?.id;

const isOfCurrentGroup = (round: PreparingRound, { key }: ClassicPreparationScope): boolean =>
  classicGroupPreparationScope(round)?.key === key;

/** For a card that has just settled. */
export function scheduleClassicBackgroundAssets(round: PreparingRound): void {
  const word = currentWord(round);
  afterDrawing(() => {
    if (currentWord(round) !== word || !isAtEase(round) || !showsCurrentWord(round)) return;
    // Has to come before `prefetchCards`: for a new group it runs
    // `invalidateClassicGroupPreparation`, which clears `cardPrefetch` and would stop a prefetch
    // that had just begun.
    scheduleClassicGroupPreparation(round);
    prefetchCards(round);
  });
}

/** Takes over what was prepared for the current group elsewhere, else has it prepared. A failure is not tried again for the same group. */
export function scheduleClassicGroupPreparation(round: PreparingRound): void {
  const scope = classicGroupPreparationScope(round);
  if (!scope || !round.pageVisible || round.groupPreparation?.key === scope.key) return;
  invalidateClassicGroupPreparation(round);

  const next = round.nextGroupPreparation;
  if (next?.key === scope.key && next.status !== 'failed') {
    // The same object moves over, not a copy: `followAnswer` may still be writing its status, and
    // `isLive` accepts it in either slot, so a running request or prefetch carries on.
    round.groupPreparation = next;
    round.nextGroupPreparation = null;
    return;
  }

  const readyToken = tokenOfPreparedGroup(round, scope);
  const wants = (plan: ClassicInterleavePlan) => isPlanOf(round, scope, plan);
  // A request that the warm-up still has running is taken over with its token, because the answer
  // is checked against the token it was sent with.
  const claimed = readyToken ? null : claimInterleavePreparation(platform.storage, round.dailyTask!, wants);
  // Later steps compare this object with the slot by `===`. Without `markRaw`, a reactive round
  // would hand back a proxy, which never equals the raw object.
  const preparation = markRaw<ClassicGroupPreparation>({
    ...scope,
    status: readyToken ? 'ready' : 'queued',
    token: readyToken || claimed?.token || newPreparationToken(),
  });
  round.groupPreparation = preparation;
  afterDrawing(() => prepareCurrentGroup(round, preparation, claimed));
}

/**
 * A plan fits when order, start, request and the word ids of the whole round agree. The same group
 * in a differently arranged round does not count.
 */
const isPlanOf = (round: PreparingRound, { request }: ClassicPreparationScope, plan: ClassicInterleavePlan): boolean =>
  plan.entry_order === orderAsSent(round.entryOrder) &&
  plan.start === groupStart(round) &&
  groupRequestKey(plan.request) === groupRequestKey(request) &&
  sameIds(plan.entry_order_ids, entryIdsOf(round.words));

/** From the warm-up, or from the task itself; empty when neither has prepared just this group. */
function tokenOfPreparedGroup(round: PreparingRound, scope: ClassicPreparationScope): string {
  const warmed = warmedInterleave(round, readLocalProgress(round));
  if (warmed && isPlanOf(round, scope, warmed)) return warmed.preparation_token;
  const first = matchTaskClassicPreparation(round.dailyTask, round.words, round.entryOrder, entryIdsOf(round.words));
  // The task's own preparation is accepted at the start of the round only, and for exactly the ids
  // of this group.
  return first && groupStart(round) === 0 && sameIds(first.entry_ids, scope.request.entry_ids)
    ? first.preparation_token
    : '';
}

async function prepareCurrentGroup(
  round: PreparingRound,
  preparation: ClassicGroupPreparation,
  claimed: RunningGroupPreparation | null,
): Promise<void> {
  // Another preparation has the slot by now, so this one leaves without invalidating, which would
  // throw away the newer one.
  if (round.groupPreparation !== preparation) return;
  // Emptying the slot lets the group be scheduled again later; left in place, its key would make
  // `scheduleClassicGroupPreparation` return early.
  if (!isAtEase(round) || !isOfCurrentGroup(round, preparation)) return invalidateClassicGroupPreparation(round);
  const { request, token } = preparation;
  if (preparation.status === 'queued') {
    // A claimed request is awaited instead of sending a second one, and its original start time is
    // registered with it.
    const response = claimed?.response ?? sendGroupPreparation(workbookApi, request, token);
    classicPrepareRegistry.register(
      token,
      captureRequestIdentity(platform.storage),
      request,
      response,
      claimed?.startedAt,
    );
    await followAnswer(preparation, response);
  }
  await fetchPreparedGroup(round);
}

/** The questions of the group, if they are made, with the first sounds. Also after those sounds were given up. */
export async function fetchPreparedGroup(round: PreparingRound): Promise<void> {
  const preparation = round.groupPreparation;
  if (preparation?.status !== 'ready') return;
  const { request, token } = preparation;
  // Checked by identity and by group, since the learner can move to another group while the object
  // is still in its slot.
  const isCurrent = () =>
    round.groupPreparation === preparation && round.pageVisible && isOfCurrentGroup(round, preparation);
  // Sounds may go on loading on a hidden page if the exercise is about to take this token; the
  // questions may not.
  const wantsAudio = () => round.pageVisible || round.bundleTransfer === token;
  await prefetchClassicPreview(workbookApi, platform.storage, request, token, isCurrent, wantsAudio);
}

/**
 * Writes to the preparation itself and not to the round, so the result is right whichever slot
 * holds it. A rejected request counts as `failed` and does not throw.
 */
async function followAnswer(preparation: ClassicGroupPreparation, response: Promise<ApiEnvelope>): Promise<void> {
  preparation.status = 'pending';
  const answer = await response.catch(() => null);
  preparation.status = answer && isGroupPrepared(answer, preparation.token) ? 'ready' : 'failed';
}

/** The exercise tells that its group is answered, a moment before it comes back: the group after it can be prepared. */
export async function handleClassicGroupAnswered(round: PreparingRound, event: unknown): Promise<void> {
  const { end, scopeKey, workbookId, restartGeneration, taskId } = recordOf<GroupAnsweredEvent>(event);
  const isOfRound =
    scopeKey === progressKeyOf(round) &&
    String(workbookId) === round.workbookId &&
    Number(restartGeneration) === round.restartGeneration &&
    Number(taskId ?? 0) === taskIdOf(round);
  // `end` is the place of the last word answered, so the next group is looked up one further: 9
  // leads to place 10. An event of another round, or an `end` that is no whole number from 0 up,
  // gives `false` and ends below.
  const scope =
    isOfRound && Number.isInteger(end) && Number(end) >= 0 && classicPreparationScopeAt(round, Number(end) + 1);
  const known = round.nextGroupPreparation;
  // A repeated event does not send the request twice, but a failed preparation is replaced by a
  // new attempt, unlike in the current slot.
  if (!scope || (known?.key === scope.key && known.status !== 'failed')) return;

  invalidateNextClassicGroupPreparation(round);
  const preparation = markRaw<ClassicGroupPreparation>({ ...scope, status: 'queued', token: newPreparationToken() });
  const { request, token } = preparation;
  round.nextGroupPreparation = preparation;
  await followAnswer(preparation, sendGroupPreparation(workbookApi, request, token));
  if (preparation.status !== 'ready') return;
  // The group may have become the current one during the wait, so both slots are looked at.
  const isLive = () => round.groupPreparation === preparation || round.nextGroupPreparation === preparation;
  await prefetchClassicPreview(workbookApi, platform.storage, request, token, isLive);
}

/** The next cards, and the first ones after the exercise, with the sounds that they name. */
function prefetchCards(round: PreparingRound): void {
  const scope = classicGroupPreparationScope(round);
  const { taskAssets: assets, words, currentIndex } = round;
  const prefetch = markRaw({ key: `${scope?.key}|${currentIndex}` });
  if (!scope || !assets || round.cardPrefetch?.key === prefetch.key) return;
  round.cardPrefetch = prefetch;

  const { request } = scope;
  // At place 3 of a group that starts at 0 and has 10 words, the starts are 4 and 10, which gives
  // places 4, 5, 10 and 11. At place 8 the ranges 9–10 and 10–11 overlap, and the set keeps the
  // shared word once. Places past the end of the list add nothing.
  const starts = [currentIndex + 1, groupStart(round) + request.entry_ids.length];
  const ids = new Set(entryIdsOf(starts.flatMap((start) => words.slice(start, start + CARDS_AHEAD))));
  const identity = captureClassicLoadIdentity(round);
  const owner = getClassicBundleIdentity(platform.storage, request);
  const isCurrent = () =>
    round.cardPrefetch === prefetch &&
    round.pageVisible &&
    round.taskAssets === assets &&
    isOfCurrentGroup(round, scope);
  const wantsAudio = () => isCurrent() && isClassicBundleIdentityCurrent(owner, platform.storage, request);

  afterDrawing(async () => {
    for (const id of ids) {
      // Cards are fetched one after another, so this check before each lets the prefetch give way
      // as soon as the learner opens a card that has to load.
      if (!isCurrent() || !isAtEase(round) || round.loadingWord) return;
      const detail = await fetchClassicTaskDetail(round, id, assets, identity, isCurrent).catch(() => null);
      const sound = storedWordAudioUrl(readStoredAudio(recordOf<EntryDetailRecord['entry']>(detail?.entry)));
      if (sound && wantsAudio()) audioPrefetchCache.prefetch(bundleIdentityKey(owner), [sound], wantsAudio);
    }
  });
}

/** For the exercise on these words; empty when they were not prepared. */
export function classicGroupPreparationToken(round: PreparingRound, ids: readonly number[]): string {
  const preparation = round.groupPreparation;
  // `pending` is enough, as the request has gone out under this token. A `queued` or `failed` one
  // gives the exercise nothing to refer to.
  if (preparation?.status !== 'pending' && preparation?.status !== 'ready') return '';
  return isOfCurrentGroup(round, preparation) && sameIds(ids, preparation.request.entry_ids) ? preparation.token : '';
}

export function invalidateClassicGroupPreparation(round: PreparingRound): void {
  const token = round.groupPreparation?.token;
  // The bundle stays in the cache if the exercise is about to take it, though the slot is emptied
  // all the same.
  if (token && token !== round.bundleTransfer) classicBundleCache.forget(token);
  round.groupPreparation = null;
  round.cardPrefetch = null;
}

/**
 * A preparation that was taken over as the current one has left this slot, so its bundle is not
 * forgotten here.
 */
function invalidateNextClassicGroupPreparation(round: PreparingRound): void {
  if (round.nextGroupPreparation) classicBundleCache.forget(round.nextGroupPreparation.token);
  round.nextGroupPreparation = null;
}

/**
 * Requests under way are not cancelled; what follows them finds its slot empty and stops.
 */
export function dropGroupPreparations(round: PreparingRound): void {
  invalidateClassicGroupPreparation(round);
  invalidateNextClassicGroupPreparation(round);
}
