import { reactive } from 'vue';
import { dictionaryApi } from '../../api/dictionaryApi';
import { favoriteFolderApi } from '../../api/favoriteFolderApi';
import { requireListResponse } from '../../api/request/loadError';
import { whileLocked } from '../async/whileLocked';
import type { WordAudioSource } from '../audio/wordAudioUrl';
import { createDictionaryLookup, type DictionaryLookupSnapshot } from '../dictionary/lookup/lookup';
import { buildExactMatchCard } from '../dictionary/lookup/lookupCard';
import type { DictionaryHit } from '../dictionary/lookup/lookupHit';
import { recordOf } from '../records/fields';
import { toast } from '../toast';

/** What the word sheet shows. */
export interface ListenWordCard extends WordAudioSource {
  text?: string;
  furi?: string;
  roma?: string;
  pos?: string;
  cn?: string;
  entryId?: number;
  sentence?: string;
  sentenceCn?: string;
  favorited?: boolean;
  /** The page's own word list holds it. */
  inBook?: boolean;
  favoriting?: boolean;
  favoriteLoading?: boolean;
  favoriteError?: boolean;
  loading?: boolean;
  /** The dictionary has no entry for it yet. */
  missing?: boolean;
  lookupError?: boolean;
  temporary?: boolean;
  previewKey?: string;
  candidates?: DictionaryHit[];
}

export type TappedWord = Pick<ListenWordCard, 'furi' | 'sentence' | 'sentenceCn' | 'inBook'> & { text: string };

async function isKept(entryId: number): Promise<boolean> {
  const answer = await favoriteFolderApi.wordFolders({ entry_id: entryId }, { silent: true });
  return requireListResponse(answer, 'folder_ids').length > 0;
}

/** 方 may be かた or ほう, and は sounds like 歯: first comes the entry that is written and read as in the sentence. */
function withBestFirst(snapshot: DictionaryLookupSnapshot, { text, furi }: TappedWord): DictionaryLookupSnapshot {
  const fit = ({ word, kana }: DictionaryHit): number => (word === text ? 1 + Number(kana === furi) : 0);
  return { ...snapshot, list: [...snapshot.list].sort((one, other) => fit(other) - fit(one)) };
}

/** The card of a word that was tapped in a sentence or a list. */
export class ListenWordLookup {
  readonly state = reactive({ showCard: false, card: {} as ListenWordCard });
  readonly #engine = createDictionaryLookup(dictionaryApi);

  lookupWord(word: TappedWord): void {
    const { state } = this;
    state.card = { ...word, loading: true };
    state.showCard = true;
    const { card } = state;
    const onResults = (snapshot: DictionaryLookupSnapshot): void => {
      if (state.card !== card || !state.showCard) return;
      Object.assign(card, buildExactMatchCard(withBestFirst(snapshot, word), word.text));
      if (!card.entryId) return;
      // Without an answer the word can still be added: that asks again.
      isKept(card.entryId).then(
        (kept) => (card.favorited ||= kept),
        () => {},
      );
    };
    void this.#engine.search({ q: word.text, queryType: 'jp', source: 'listen', pageSize: 8, onResults });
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
        card.favorited = Boolean(recordOf(data)['is_favorited']);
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
