import type { DictionaryLookupSnapshot } from './lookup';
import type { DictionaryHit } from './lookupHit';

interface FoundCard {
  text: string;
  furi: string;
  roma: string;
  cn: string;
  entryId: number;
  temporary: boolean;
  previewKey: string;
  loading: false;
  candidates: [];
}

/** Without a text of its own: a caller that merges it into its card keeps the text that was looked up. */
interface NotFoundCard {
  cn: string;
  entryId: 0;
  temporary: false;
  previewKey: '';
  loading: boolean;
  candidates: DictionaryHit[];
}

type ExactMatchCard = FoundCard | NotFoundCard;

const MAX_CANDIDATES = 8;

const foldText = (text: unknown): string =>
  String(text ?? '')
    .normalize('NFKC')
    .trim()
    .toLowerCase();

/** For pages that look up one word out of a text: the word itself, or what it may have been. */
export function buildExactMatchCard(snapshot: DictionaryLookupSnapshot, text: string): ExactMatchCard {
  const wanted = foldText(text);
  const hit = snapshot.list.find(({ word, kana, romaji }) =>
    [word, kana, romaji].some((one) => foldText(one) === wanted),
  );
  if (hit) {
    const { word, kana, romaji, gloss, id, temporary, previewKey } = hit;
    return {
      text: word,
      furi: kana,
      roma: romaji,
      cn: gloss,
      entryId: id,
      temporary,
      previewKey,
      loading: false,
      candidates: [],
    };
  }
  const { aiLoading = false, aiError = false } = snapshot;
  const cn = aiError ? 'AI 查询暂不可用，请稍后重试' : '没有完全匹配，请选择关联词';
  return {
    cn: aiLoading ? '' : cn,
    entryId: 0,
    temporary: false,
    previewKey: '',
    loading: aiLoading,
    candidates: snapshot.list.slice(0, MAX_CANDIDATES),
  };
}
