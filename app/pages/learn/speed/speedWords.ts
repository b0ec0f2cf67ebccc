import { isKnownItem, type SpeedItem } from '../../../../contract/vocabulary/speed';
import type { WorkbookEntryRow } from '../../../../contract/vocabulary/workbook';
import { storedWordAudioUrl } from '../../../utils/audio/wordAudioUrl';
import { type FieldsOf, textIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { entryIdOfRow } from '../../../utils/learning/groups/classicWord';
import type { Verdict } from '../../../utils/learning/judging/judging';

/** One word of a group, as it is shown and as the draft keeps it. */
export interface SpeedWordRow {
  /** Both are the id of the dictionary's entry. */
  id: number;
  entry_id: number;
  jp: string;
  kana: string;
  pos: string;
  meaning: string;
  judged: Verdict | null;
  expanded: boolean;
  audioUrl: string;
  audioVersion: number;
}

/** From the server or from the draft, with the names that older servers have for some fields. */
export type SpeedEntryFields = FieldsOf<
  WorkbookEntryRow | SpeedWordRow,
  | 'word'
  | 'reading'
  | 'part_of_speech'
  | 'zh_gloss'
  | 'definition'
  | 'cn'
  | 'audio_url'
  | 'audio_attachment'
  | 'audio_version'
>;

export function toSpeedWord(entry: SpeedEntryFields): SpeedWordRow {
  const id = entryIdOfRow(entry);
  const audioVersion = positiveId(entry.audio_version);
  return {
    id,
    entry_id: id,
    jp: textIn(entry, 'headword', 'jp', 'word'),
    kana: textIn(entry, 'kana', 'reading'),
    pos: textIn(entry, 'pos', 'part_of_speech'),
    meaning: textIn(entry, 'primary_gloss', 'zh_gloss', 'meaning', 'definition', 'cn'),
    judged: null,
    expanded: false,
    audioUrl: storedWordAudioUrl({
      audioUrl: textIn(entry, 'audio_url', 'audioUrl', 'audio_attachment'),
      audioVersion,
    }),
    audioVersion,
  };
}

/** The entries of just these ids, in their order; `null` when one is missing. */
export function inOrderOf(ids: readonly number[], entries: readonly SpeedEntryFields[]): SpeedEntryFields[] | null {
  const byId = new Map(entries.map((entry) => [entryIdOfRow(entry), entry]));
  return ids.every((id) => byId.has(id)) ? ids.map((id) => byId.get(id)!) : null;
}

export const itemOf = (entry_id: number, verdict: Verdict): SpeedItem =>
  verdict === 'known'
    ? { entry_id, mark_type: 'simple', is_star: 0, familiarity: 3 }
    : { entry_id, mark_type: 'newword', is_star: 1, familiarity: 0 };

export const judgedStateForItem = (item: SpeedItem): Verdict => (isKnownItem(item) ? 'known' : 'unknown');
