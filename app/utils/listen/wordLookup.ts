import { reactive } from 'vue';
import type { FavoriteToggleAnswer, WordFolders } from '../../../contract/favorite';
import { dictionaryApi } from '../../api/dictionaryApi';
import { favoriteFolderApi } from '../../api/favoriteFolderApi';
import { requireListResponse } from '../../api/request/loadError';
import { whileLocked } from '../async/whileLocked';
import { createDictionaryLookup, type DictionaryLookupSnapshot } from '../dictionary/lookup/lookup';
import { buildExactMatchCard } from '../dictionary/lookup/lookupCard';
import { recordOf } from '../records/fields';
import { toast } from '../toast';
import { fetchWordOfLine, type ListenWordCard, type WordPlace } from './wordCard';

export type TappedWord = Pick<ListenWordCard, 'furi' | 'sentence' | 'sentenceCn' | 'inBook'> & {
  text: string;
  place: WordPlace;
};

async function isKept(entryId: number): Promise<boolean> {
  const answer = await favoriteFolderApi.wordFolders({ entry_id: entryId }, { silent: true });
  return requireListResponse<WordFolders>(answer, 'folder_ids').length > 0;
}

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
    void this.#fill(this.state.card, place);
  }

  retry(): void {
    if (this.#word) this.lookupWord(this.#word);
  }

  async #fill(card: ListenWordCard, place: WordPlace): Promise<void> {
    const { state } = this;
    const isCurrent = (): boolean => state.card === card && state.showCard;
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
    if (!card.entryId) return;
    // Without an answer the word can still be added: that asks again.
    card.favorited = (await isKept(card.entryId).catch(() => false)) || card.favorited;
  }

  /** The server only toggles, which would take a word that is kept out of all its folders: so it is asked first. */
  async addWordToBook(): Promise<void> {
    const { card } = this.state;
    const { entryId } = card;
    if (card.inBook || card.favorited) return toast('已在生词本');
    if (!entryId) return toast('无法加入生词本');
    await whileLocked(card as { favoriting: boolean }, 'favoriting', async () => {
      try {
        if (await isKept(entryId)) {
          card.favorited = true;
          return toast('已在生词本');
        }
        const { data } = await dictionaryApi.toggleFavorite({ entry_id: entryId });
        card.favorited = Boolean(recordOf<FavoriteToggleAnswer>(data).is_favorited);
        toast(card.favorited ? '已加入生词本' : '已移出生词本');
      } catch {
        toast('操作失败');
      }
    });
  }

  close(): void {
    this.#engine.cancel();
    this.state.showCard = false;
  }
}
