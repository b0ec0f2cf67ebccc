/*
 * Takes a wordbook's own glosses and examples out of an entry's detail, whose shape is not taken
 * for granted. Status and both ids are checked before any record is read. Each way out returns an
 * array, so a caller needs no check for null.
 */
import type { SourceRecord } from '../../../contract/content';
import type { EntryDetailRecord, SourceContent } from '../../../contract/dictionary';
import { recordOf, recordsOf, trimmedText } from '../records/fields';
import { positiveId } from '../records/positiveId';

/** What a wordbook itself says of one of its words. */
export interface WorkbookSourceRecord {
  gloss: string;
  englishGloss: string;
  example: string;
  exampleTranslation: string;
}

/**
 * Both sides go through positiveId, so '42' and 42 are the same. Without the test for more than 0,
 * two ids that both read as 0 would match.
 */
const isSameId = (id: unknown, wanted: unknown): boolean =>
  positiveId(wanted) > 0 && positiveId(id) === positiveId(wanted);

/** From the detail of an entry; empty unless it is this entry's, and this wordbook's, material. */
export function buildWorkbookSourceRecords(
  detail: unknown,
  workbookId: unknown,
  entryId: unknown,
): WorkbookSourceRecord[] {
  const data = recordOf<EntryDetailRecord>(detail);
  const entry = recordOf<EntryDetailRecord['entry']>(data.entry);
  const source = recordOf<SourceContent>(data.source_content);
  if (source.status !== 'available') return [];
  if (!isSameId(entry.id, entryId) || !isSameId(source.workbook_id, workbookId)) return [];

  // The filter runs after the trimming, so a record of mere blanks is dropped, while a single
  // filled field keeps its record.
  return recordsOf<SourceRecord>(source.records)
    .map((record) => ({
      gloss: trimmedText(record.gloss),
      englishGloss: trimmedText(record.englishGloss),
      example: trimmedText(record.example),
      exampleTranslation: trimmedText(record.exampleTranslation),
    }))
    .filter((record) => Object.values(record).some(Boolean));
}
