import type { FavoriteToggleAnswer, WordFolders } from '../../../../contract/favorite';
import { platform } from '../../../../platform/current';
import { favoriteFolderApi } from '../../../api/favoriteFolderApi';
import { forceRelogin } from '../../../api/login/relogin';
import { flipTo } from '../../../api/request/flipTo';
import { refusalText } from '../../../api/request/serverErrors';
import { Latest } from '../../../utils/async/latest';
import { rememberWordHeader } from '../../../utils/dictionary/wordHeader';
import { haptics } from '../../../utils/haptics';
import { readToken } from '../../../utils/login/storedLogin';
import { goTo } from '../../../utils/navigation/goTo';
import { recordOf, wordIn } from '../../../utils/records/fields';
import { isLoggedOut } from '../../../utils/wordbook/refusals';
import { captureClassicLoadIdentity, type ClassicRound, isCurrentClassicLoad } from './round';

const NOTICE_MS = 3200;
/** The finger that lifts after a long press also taps. */
const TAP_AFTER_LONG_PRESS_MS = 400;

export const favoriteState = () => ({
  /** Tells where a word has just gone. */
  favToast: null as { folderName: string; entryId: number; callOff: () => void } | null,
  /** By entry: the toggles that are on their way. */
  favoriteWrites: new Map<number, Promise<void>>(),
  collectReads: new Latest({ anyLogin: true }),
  longPressedAt: 0,
});

export type CollectingRound = ClassicRound &
  ReturnType<typeof favoriteState> & {
    readonly canToggleCollect: boolean;
    later(step: () => unknown, delayMs: number): () => void;
  };

function favoriteErrorText(code: string): string {
  if (code === 'favorite_schema_missing') return '收藏服务暂不可用，请稍后重试';
  if (code === 'entry_id_required' || code === 'entry_not_found') return '当前词条暂不支持收藏';
  return /[\u4e00-\u9fa5]/.test(code) ? code : '收藏操作失败，请重试';
}

function applyCollectedState(round: CollectingRound, entryId: number, collected: boolean): void {
  for (const card of [round.wordData, ...round.detailCache.values()]) {
    if (card?.entryId === entryId) card.collected = collected;
  }
  rememberWordHeader(entryId, { collected });
}

/** Folders tell more truly than a detail whether a word is a favourite: that may be old, or have come with the task. */
export async function refreshCollected(round: CollectingRound, entryId: number): Promise<void> {
  if (!entryId) return;
  const isNewest = round.collectReads.begin();
  const identity = captureClassicLoadIdentity(round);
  const isCurrent = () => isNewest() && isCurrentClassicLoad(round, identity);
  if (!identity.token) return applyCollectedState(round, entryId, false);
  await round.favoriteWrites.get(entryId);
  if (!isCurrent()) return;
  const answer = await favoriteFolderApi.wordFolders({ entry_id: entryId }, { silent: true }).catch(() => null);
  const folderIds = recordOf<WordFolders>(answer?.data).folder_ids;
  if (answer && isCurrent()) applyCollectedState(round, entryId, Array.isArray(folderIds) && folderIds.length > 0);
}

function requireLogin(): boolean {
  const isLoggedIn = readToken(platform.storage) !== '';
  if (!isLoggedIn) forceRelogin('请先登录');
  return isLoggedIn;
}

/** The star follows the server's answer. */
export function toggleCollect(round: CollectingRound): void {
  const endsLongPress = Date.now() - round.longPressedAt < TAP_AFTER_LONG_PRESS_MS;
  round.longPressedAt = 0;
  const entryId = round.wordData?.entryId ?? 0;
  if (endsLongPress || !round.canToggleCollect || !requireLogin() || round.favoriteWrites.has(entryId)) return;
  haptics.light();
  round.collectReads.drop();
  const write = sendToggle(round, entryId).finally(() => round.favoriteWrites.delete(entryId));
  round.favoriteWrites.set(entryId, write);
}

async function sendToggle(round: CollectingRound, entryId: number): Promise<void> {
  const identity = captureClassicLoadIdentity(round);
  const isSeen = () => round.pageVisible && round.wordData?.entryId === entryId && !round.loadingWord;
  try {
    const { data } = await flipTo<FavoriteToggleAnswer>(
      !round.wordData?.collected,
      () => favoriteFolderApi.toggle({ entry_id: entryId }, { silent: true }),
      'is_favorited',
    );
    const answer = recordOf<FavoriteToggleAnswer>(data);
    if (!isCurrentClassicLoad(round, identity)) return;
    const collected = Boolean(answer.is_favorited);
    applyCollectedState(round, entryId, collected);
    if (!isSeen()) return;
    hideFavToast(round);
    if (collected)
      showFavToast(
        round,
        wordIn(recordOf<FavoriteToggleAnswer['folder']>(answer.folder), 'name') || '我的收藏',
        entryId,
      );
    else platform.ui.toast({ title: '已取消收藏' });
  } catch (failure) {
    // The request layer leads to the login.
    if (!isSeen() || isLoggedOut(failure)) return;
    platform.ui.toast({ title: favoriteErrorText(refusalText(failure).trim()) });
  }
}

function showFavToast(round: CollectingRound, folderName: string, entryId: number): void {
  round.favToast = { folderName, entryId, callOff: round.later(() => hideFavToast(round), NOTICE_MS) };
}

export function hideFavToast(round: CollectingRound): void {
  round.favToast?.callOff();
  round.favToast = null;
}

export function openFolderPicker(round: CollectingRound, entryId = round.wordData?.entryId): void {
  if (!entryId || !requireLogin()) return;
  hideFavToast(round);
  goTo(`/pages/wordbook/folder-picker?entry_id=${entryId}`);
}

export function onStarLongPress(round: CollectingRound): void {
  if (!round.canToggleCollect) return;
  round.longPressedAt = Date.now();
  openFolderPicker(round);
}
