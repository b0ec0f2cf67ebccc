/*
 * Tells user-made wordbooks by their `source`; a missing or different one gives false.
 */
import type { WorkbookRow } from '../../../contract/vocabulary/workbook';
import type { FieldsOf } from '../records/fields';

export const isUserMade = (book: FieldsOf<Pick<WorkbookRow, 'source'>>): boolean =>
  book.source === 'user' || book.source === 'custom';
