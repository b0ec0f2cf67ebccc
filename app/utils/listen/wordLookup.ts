/*
 * Shows a card for a tapped word at once and fills it in place as answers arrive. The server is
 * asked first what the word means in its line; only if it reports the word missing does a
 * dictionary search follow. The card object itself marks the current request: each lookup puts a
 * new one into the state, and an answer for an older or closed card is dropped.
 */
import { reactive } from 'vue';
import { dictionaryApi } from '../../api/dictionaryApi';
import { createDictionaryLookup, type DictionaryLookupSnapshot } from '../dictionary/lookup/lookup';
import { buildExactMatchCard } from '../dictionary/lookup/lookupCard';
import { toast } from '../toast';
import { refreshWordStar, toggleWordStar } from '../wordbook/wordStar';
import { fetchWordOfLine, type ListenWordCard, type WordPlace } from './wordCard';

export type TappedWord = Pick<ListenWordCard, 'furi' | 'sentence' | 'sentenceCn' | 'inBook'> & {
  text: string;
  place: WordPlace;
};

/** The card of a word that was tapped in a sentence or a list. */
export class ListenWordLookup {
  readonly state = reactive({ showCard: false, card: {} as ListenWordCard });
  /** For names and the like, which have no entry. */
  readonly #engine = createDictionaryLookup(dictionaryApi);
  #word: TappedWord | undefined;

  lookupWord(word: TappedWord): void {
    const { place, ...shown } = word;
    this.#word = word;
    this.state.card = { ...shown, loading: true };
    this.state.showCard = true;
    // The card is read back from the reactive state, not passed as the plain object: the identity
    // check in `#fill` needs the proxy, and writes through it update the view.
    void this.#fill(this.state.card, place);
  }

  retry(): void {
    if (this.#word) this.lookupWord(this.#word);
  }

  async #fill(card: ListenWordCard, place: WordPlace): Promise<void> {
    const { state } = this;
    const isCurrent = (): boolean => state.card === card && state.showCard;
    // A failure becomes card data, so it takes the same path as an answer and also ends the
    // loading.
    const found = await fetchWordOfLine(card, place).catch((): ListenWordCard => ({ lookupError: true }));
    if (!isCurrent()) return;
    if (found.missing) {
      const q = card.text!;
      const onResults = (snapshot: DictionaryLookupSnapshot) =>
        void (isCurrent() && Object.assign(card, buildExactMatchCard(snapshot, q)));
      void this.#engine.search({ q, queryType: 'jp', source: 'listen', pageSize: 8, onResults });
      return;
    }
    Object.assign(card, found, { loading: false });
    // Without an answer the word can still be added: that asks again.
    if (card.entryId) await refreshWordStar(card.entryId, card).catch(() => {});
  }

  async addWordToBook(): Promise<void> {
    const { card } = this.state;
    if (card.inBook || card.collected) return;
    if (!card.entryId) return toast('无法加入生词本');
    try {
      const folderName = await toggleWordStar(card.entryId, card);
      // `null` passes without a message; otherwise a folder name means the word was added now, and
      // an empty one that it was there already.
      if (folderName !== null) toast(folderName ? '已加入生词本' : '已在生词本');
    } catch {
      toast('操作失败');
    }
  }

  close(): void {
    // Stops the dictionary search; an answer still due from the server is dropped because
    // `showCard` is false.
    this.#engine.cancel();
    this.state.showCard = false;
  }
}
