import { platform } from '../../../platform/current';
import type { PageRef } from '../../../platform/platform';
import { pageOpenFailed } from '../navigation/pageOpenFailed';
import { recordOf } from '../records/fields';
import type { WordCardRecord } from './wordCard';

const WORD_CARD = 'pages/word/detail';

interface ShownWord {
  entryId: number;
  word: string;
  entryPosId: number;
}

function entryIdOn({ state, query }: PageRef): number {
  const shown = recordOf<WordCardRecord>(state['wordData']).entryId;
  return Number(shown || query['id']) || 0;
}

/**
 * Moves between a word card and its pages of comments and recordings. "detail" is the card with its recording sheet open: one that lies
 * further down is gone back to, so that cards don't pile up.
 */
export async function openWordSubPage(
  page: 'detail' | 'comments' | 'pronunciation',
  { entryId, word, entryPosId }: ShownWord,
  nav = platform.nav,
): Promise<void> {
  const address = [
    `/pages/word/${page}?word=${encodeURIComponent(word)}`,
    entryId && `id=${entryId}`,
    entryPosId > 0 && `entry_pos_id=${entryPosId}`,
    page === 'detail' && 'record=1',
  ]
    .filter(Boolean)
    .join('&');
  const still = { animated: false };

  const pages = nav.pages();
  const top = pages.length - 1;
  const card =
    page === 'detail' && entryId
      ? pages.findLastIndex((one, at) => at < top && one.route === WORD_CARD && entryIdOn(one) === entryId)
      : -1;
  try {
    if (card >= 0)
      await recordOn(pages[card]!, () => nav.back(top - card, still)).catch(() => nav.redirect(address, still));
    else if (pages[top]?.route === WORD_CARD) await nav.push(address, still);
    else await nav.redirect(address, still);
  } catch {
    pageOpenFailed();
  }
}

/** The card is told before it shows; when it doesn't come, it must not record at some later time. */
async function recordOn({ state }: PageRef, goBack: () => Promise<void>): Promise<void> {
  state['recordOnNextShow'] = true;
  try {
    await goBack();
  } catch (failure) {
    state['recordOnNextShow'] = false;
    throw failure;
  }
}
