import type { EntryPart, SuggestedWord } from '../../../../contract/dictionary';
import { type FieldsOf, isRecord, recordOf, wordIn } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import { currentLookupIdentity, readAiPreview, registerAiPreview } from './aiPreviewCache';
import type { IdentifiedHit } from './mergeHits';

/** From Japanese to Chinese or back. */
export type LookupDirection = 'jp2cn' | 'cn2jp';

/** One word of any list of results. */
export interface DictionaryHit extends IdentifiedHit {
  romaji: string;
  pos: string;
  gloss: string;
  /** The direction that found it, or the AI. */
  mode: LookupDirection | 'ai';
  /** Proposed by the AI and no entry yet: it has no `id` and is shown from the preview cache. */
  temporary: boolean;
  previewKey: string;
  /** 1 to 5 for N1 to N5, else 0. */
  jlpt_level: number;
  audio_attachment: string;
  audio_url: string;
  audio_version: number;
}

/** With the names that older servers have for some fields. */
type HitFields = FieldsOf<SuggestedWord, 'entry_id' | 'entry_pos_id' | 'pos_list' | 'audio_attachment'>;

/** Reads one item of an answer. `null` for a proposal that cannot be shown: it has no word, or was made for another login. */
export function normalizeDictionaryHit(
  value: unknown,
  mode: DictionaryHit['mode'] = 'jp2cn',
  identity: string = currentLookupIdentity(),
): DictionaryHit | null {
  if (!isRecord(value)) return null;
  const item: HitFields = value;
  const temporary = item.temporary === true;
  const previewKey = temporary ? registerAiPreview(item.proposed, identity) : '';
  if (temporary && !previewKey) return null;

  const [firstPart] = Array.isArray(item.pos_list) ? (item.pos_list as unknown[]) : [];
  const stored: HitFields = temporary ? {} : item;
  return {
    id: positiveId(stored.id) || positiveId(stored.entry_id),
    entryPosId: positiveId(stored.matched_entry_pos_id) || positiveId(stored.entry_pos_id),
    word: wordIn(item, 'headword'),
    kana: wordIn(item, 'kana'),
    romaji: wordIn(item, 'romaji'),
    pos: wordIn(item, 'pos') || wordIn(recordOf<EntryPart>(firstPart), 'pos'),
    gloss: wordIn(item, 'primary_gloss'),
    mode,
    temporary,
    previewKey,
    jlpt_level: positiveId(item.jlpt_level),
    audio_attachment: wordIn(stored, 'audio_attachment'),
    audio_url: wordIn(stored, 'audio_url'),
    audio_version: positiveId(stored.audio_version),
  };
}

/** The items of an answer's `list` that can be shown, in its order. */
export const readDictionaryHits = (list: unknown, mode: DictionaryHit['mode'], identity?: string): DictionaryHit[] =>
  Array.isArray(list)
    ? list.map((item) => normalizeDictionaryHit(item, mode, identity)).filter((hit) => hit !== null)
    : [];

/** The address of the hit's word card; empty when the AI's proposal has been forgotten. */
export function buildWordDetailUrl(hit: DictionaryHit | null | undefined): string {
  if (!hit) return '';
  if (hit.temporary) {
    return readAiPreview(hit.previewKey) ? `/pages/word/detail?preview_key=${encodeURIComponent(hit.previewKey)}` : '';
  }
  return [
    `/pages/word/detail?word=${encodeURIComponent(hit.word)}`,
    `mode=${hit.mode === 'cn2jp' ? 'cn2jp' : 'jp2cn'}`,
    hit.id && `id=${hit.id}`,
    hit.entryPosId && `entry_pos_id=${hit.entryPosId}`,
  ]
    .filter(Boolean)
    .join('&');
}
