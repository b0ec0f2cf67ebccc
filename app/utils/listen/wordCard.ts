import { type CompiledSense, UNREVIEWED } from '../../../contract/content';
import type { EntryDetailRecord, EntryPart } from '../../../contract/dictionary';
import { isHiragana } from '../../../contract/japanese/kana';
import type { TappedWordAnswer } from '../../../contract/listeningAnswers';
import { dictionaryApi } from '../../api/dictionaryApi';
import type { WordAudioSource } from '../audio/wordAudioUrl';
import type { DictionaryHit } from '../dictionary/lookup/lookupHit';
import { recordOf, recordsOf, textIn } from '../records/fields';
import { positiveId } from '../records/positiveId';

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
  collected?: boolean;
  /** The page's own word list holds it. */
  inBook?: boolean;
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

/** Where a word was tapped, as the server asks for it. */
export interface WordPlace {
  /** Of a dialogue, too. */
  video_id?: number;
  article_id?: number;
  sentence_id?: number;
  time_ms?: number;
}

const NO_ENTRY_OF_ITS_OWN = '没有单独的词条，意思请看整句';

/**
 * What the server knows of a word, to be laid over its card: it tells which entry the line means. Throws for an answer that is neither
 * "missing" nor a whole entry.
 */
export async function fetchWordOfLine(card: ListenWordCard, place: WordPlace): Promise<ListenWordCard> {
  const { text = '', furi = '' } = card;
  const { data } = await dictionaryApi.listenWord({ word: text, kana: furi.trim(), ...place });
  const answer = recordOf<TappedWordAnswer>(data);
  // What is left in hiragana is grammar: no entry will come for it.
  if (answer.status === 'missing') return isHiragana(text) ? { cn: NO_ENTRY_OF_ITS_OWN } : { missing: true };
  const entryId = positiveId(answer.entry_id);
  const detail = recordOf<EntryDetailRecord>(answer.detail);
  const entry = recordOf<EntryDetailRecord['entry']>(detail.entry);
  if (answer.status !== 'ready' || !entryId || positiveId(entry.id) !== entryId) throw new Error('listen_word_invalid');
  const parts = recordsOf<EntryPart>(detail.pos_list);
  const part = parts.find(({ id }) => positiveId(id) === positiveId(detail.active_pos_id)) ?? parts[0] ?? {};
  const field = (name: 'kana' | 'romaji' | 'pos'): string => textIn(part, name) || textIn(entry, name);
  const glosses = recordsOf<CompiledSense>(detail.senses)
    .filter(({ tags }) => !String(tags).includes(UNREVIEWED))
    .flatMap((sense) => textIn(sense, 'zh_gloss') || []);
  return {
    entryId,
    entryPosId: positiveId(part.id),
    text: textIn(entry, 'headword') || text,
    furi: field('kana') || furi,
    roma: field('romaji') || card.roma,
    pos: field('pos') || card.pos,
    cn: card.cn || glosses.join('；'),
    pitch: (part.pitch ?? entry.pitch) as ListenWordCard['pitch'],
  };
}
