/*
 * Stars or unstars the word on the current card and shows a passing notice that names the folder
 * the word went to. A tap goes through toggleCollect and a long press through onStarLongPress;
 * they share longPressedAt, so that the tap which ends a long press does not also change the star.
 * The notice sits in favToast together with the function that calls off its timer, so it has to be
 * closed through hideFavToast and not by clearing the field.
 */
import { platform } from '../../../../platform/current';
import { forceRelogin } from '../../../api/login/relogin';
import { refusalText } from '../../../api/request/serverErrors';
import { haptics } from '../../../utils/haptics';
import { readToken } from '../../../utils/login/storedLogin';
import { goTo } from '../../../utils/navigation/goTo';
import { toggleWordStar } from '../../../utils/wordbook/wordStar';
import type { ClassicRound } from './round';

const NOTICE_MS = 3200;
/** The finger that lifts after a long press also taps. */
const TAP_AFTER_LONG_PRESS_MS = 400;

export const favoriteState = () => ({
  /** Tells where a word has just gone. */
  favToast: null as { folderName: string; entryId: number; callOff: () => void } | null,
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
  // A text with a Chinese character in it is shown as it stands; a bare code such as "timeout"
  // becomes the general message.
  return /[\u4e00-\u9fa5]/.test(code) ? code : '收藏操作失败，请重试';
}

function requireLogin(): boolean {
  const isLoggedIn = readToken(platform.storage) !== '';
  if (!isLoggedIn) forceRelogin('请先登录');
  return isLoggedIn;
}

export async function toggleCollect(round: CollectingRound): Promise<void> {
  // A press stamped at 1000 swallows a tap at 1399 but not one at 1400. The stamp is cleared right
  // after, so it swallows one tap at most.
  const endsLongPress = Date.now() - round.longPressedAt < TAP_AFTER_LONG_PRESS_MS;
  round.longPressedAt = 0;
  const { wordData: card } = round;
  if (endsLongPress || !card || !round.canToggleCollect || !requireLogin()) return;
  haptics.light();
  // The answer may come when another card is shown or the page is hidden; neither notice nor error
  // would then fit what the learner sees.
  const isSeen = () => round.pageVisible && round.wordData?.entryId === card.entryId && !round.loadingWord;
  try {
    const folderName = await toggleWordStar(card.entryId, card);
    if (folderName === null || !isSeen()) return;
    hideFavToast(round);
    if (card.collected) showFavToast(round, folderName || '我的收藏', card.entryId);
    else platform.ui.toast({ title: '已取消收藏' });
  } catch (failure) {
    if (isSeen()) platform.ui.toast({ title: favoriteErrorText(refusalText(failure).trim()) });
  }
}

function showFavToast(round: CollectingRound, folderName: string, entryId: number): void {
  // An earlier notice must be closed before this, or its timer would still run and hide the new
  // one too soon.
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
