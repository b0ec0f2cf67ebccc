/*
 * Looks up a tapped word and holds the state of its card. lookUp shows the tapped text at once,
 * merges the server's answer into the same card and then reads whether the word is starred. Each
 * lookup takes a token from #lookups, and an answer whose token is no longer current is thrown
 * away. retry repeats the last source, and expand leaves for the page of the word.
 */
import { reactive } from 'vue';
import { platform } from '../../../../platform/current';
import { forceRelogin } from '../../../api/login/relogin';
import { Latest } from '../../../utils/async/latest';
import { currentLookupIdentity } from '../../../utils/dictionary/lookup/aiPreviewCache';
import type { TimedLine } from '../../../utils/listen/video/timedLine';
import { fetchWordOfLine, type ListenWordCard } from '../../../utils/listen/wordCard';
import { goTo } from '../../../utils/navigation/goTo';
import { pageAddress } from '../../../utils/navigation/pageAddress';
import { refreshWordStar, toggleWordStar } from '../../../utils/wordbook/wordStar';

/** A word of a line, or a row of the word list. */
export interface TappedItem {
  text: string;
  furi: string;
  roma: string;
  type: string;
  cn?: string;
  lineId?: number;
}

interface Source {
  mediaId: number;
  item: TappedItem;
  line?: TimedLine;
}

/** The card of a word that was tapped beside a video. The server knows which entry its line means. */
export class VideoWordCard {
  readonly state = reactive({ showCard: false, card: {} as ListenWordCard });
  readonly #lookups = new Latest();
  #source: Source | undefined;
  #isCurrent = (): boolean => false;

  async lookUp(source: Source): Promise<void> {
    const { mediaId, item, line } = source;
    const text = item.text.trim();
    if (!text) return;
    const isCurrent = this.#lookups.begin();
    [this.#source, this.#isCurrent] = [source, isCurrent];
    const { furi, roma, type: pos, cn = '' } = item;
    this.state.card = {
      text,
      furi,
      roma,
      pos,
      cn: cn.trim(),
      entryId: 0,
      loading: true,
      sentence: line?.jp ?? '',
      sentenceCn: line?.cn ?? '',
    };
    this.state.showCard = true;
    // Read back through the reactive state: writes to the plain object above would not be noticed
    // by Vue. It also ties the answer to this card if another replaces it.
    const { card } = this.state;
    // An id of 0 falls through to that of the item, and if that is missing or 0 too, no sentence
    // is sent.
    const sentenceId = line?.id || item.lineId;
    let found: ListenWordCard;
    try {
      found = await fetchWordOfLine(card, {
        video_id: mediaId,
        ...(sentenceId && { sentence_id: sentenceId }),
        ...(line && line.start !== null && { time_ms: Math.round(line.start * 1000) }),
      });
    } catch {
      found = { lookupError: true };
    }
    if (!isCurrent()) return;
    Object.assign(card, found, { loading: false });
    if (card.entryId && currentLookupIdentity()) await this.#readFavorite(card);
  }

  close(): void {
    this.#lookups.drop();
    this.state.showCard = false;
  }

  retry(): void {
    if (this.#source && !this.state.card.loading) void this.lookUp(this.#source);
  }

  expand(): void {
    const { entryId, entryPosId, missing, text } = this.state.card;
    if (!this.state.showCard || !(entryId || missing)) return;
    this.close();
    const query = entryId ? { id: entryId, entry_pos_id: entryPosId || undefined } : { listen_pending: 1, word: text };
    goTo(pageAddress('/pages/word/detail', query));
  }

  async toggleFavorite(): Promise<void> {
    const { card, showCard } = this.state;
    // While the star is being read, or after that failed, its state is unknown and cannot be
    // toggled.
    if (!showCard || !card.entryId || card.favoriteLoading || card.favoriteError) return;
    if (!currentLookupIdentity()) return forceRelogin();
    // Kept from the moment of the tap, since another lookup replaces the field. The toast is left
    // out once this card is closed or replaced.
    const isCurrent = this.#isCurrent;
    const tell = (title: string) => isCurrent() && platform.ui.toast({ title });
    try {
      // null brings no toast. Otherwise `collected`, read after the answer, chooses the text.
      if ((await toggleWordStar(card.entryId, card)) !== null) tell(card.collected ? '已收藏' : '已取消收藏');
    } catch {
      tell('收藏操作失败，请重试');
    }
  }

  async #readFavorite(card: ListenWordCard): Promise<void> {
    card.favoriteLoading = true;
    // Both outcomes become a boolean, so a failure does not reject and the loading flag is still
    // cleared.
    card.favoriteError = await refreshWordStar(card.entryId!, card).then(
      () => false,
      () => true,
    );
    card.favoriteLoading = false;
  }
}
