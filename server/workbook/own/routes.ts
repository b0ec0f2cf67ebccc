/*
 * Lets learners make, fill, publish and delete workbooks of their own. The handlers hand the
 * learner's id and the validated body to ownBooks, which works on the books, or to waitingWords,
 * which takes words for a book that the dictionary may lack. The CSV route has no body schema: it
 * reads one uploaded file into memory and passes its bytes to previewCsv.
 */
import { Readable } from 'node:stream';
import { Type } from 'typebox';
import {
  type NewWorkbook,
  ownBookLimits,
  type VisibilityAnswer,
  workbookCategories,
  type WorkbookDeletion,
} from '../../../contract/vocabulary/workbook';
import { Refusal } from '../../http/refusal';
import type { Routes } from '../../http/routes';
import { Id } from '../../http/ids';
import { contentOf } from '../../uploads/routes';
import { MAX_CSV_BYTES, previewCsv } from './csvImport';

/**
 * A flag that is left out counts as 0, so a visibility request without one asks for a private
 * book.
 */
const Flag = Type.Integer({ minimum: 0, maximum: 1, default: 0 });

const book = { workbook_id: Id };

/** Their limits are the store's, which has a code for each. */
const wordSources = {
  entry_ids: Type.Array(Id, { default: [] }),
  source_workbook_ids: Type.Array(Id, { default: [] }),
};

/**
 * Every field has a default, so even an empty object passes the schema.
 */
const NewBook = Type.Object({
  title: Type.String({ maxLength: ownBookLimits.titleLength, default: '' }),
  description: Type.String({ maxLength: ownBookLimits.descriptionLength, default: '' }),
  category_primary: Type.Enum(workbookCategories, { default: 'gaokao' }),
  cover_image: Type.String({ maxLength: 500, default: '' }),
  is_public: Flag,
  allow_collect: Flag,
  ...wordSources,
});

/**
 * Only the number of words is limited here. A blank or overlong word does not refuse the request:
 * submit counts it under failed_count.
 */
const MissingWords = Type.Object({
  ...book,
  words: Type.Array(Type.String(), { maxItems: ownBookLimits.missingWords }),
});

export const ownBookRoutes: Routes = (api, { dictionary, ownBooks, waitingWords }) => {
  api.post(
    '/workbook/create',
    { config: { invalidText: 'invalid_params', publishes: true }, schema: { body: NewBook } },
    async ({ learner, body }): Promise<NewWorkbook> => ({ workbook_id: ownBooks.create(learner.id, body) }),
  );

  api.post(
    '/workbook/addEntries',
    { config: { invalidText: 'invalid_params' }, schema: { body: Type.Object({ ...book, ...wordSources }) } },
    async ({ learner, body }) => ({ total: ownBooks.addWords(learner.id, body.workbook_id, body) }),
  );

  api.post(
    '/workbook/removeEntry',
    { schema: { body: Type.Object({ ...book, entry_id: Id }) } },
    async ({ learner, body }) => ownBooks.removeWord(learner.id, body.workbook_id, body.entry_id),
  );

  api.post(
    '/workbook/setVisibility',
    { schema: { body: Type.Object({ ...book, is_public: Flag }) } },
    async ({ learner, body }): Promise<VisibilityAnswer> => {
      ownBooks.setPublic(learner.id, body.workbook_id, body.is_public);
      // The schema's type is a plain number, and the comparison narrows it to the literal 0 or 1.
      // Both flags of the answer take this value.
      const flag = body.is_public === 1 ? 1 : 0;
      return { workbook_id: body.workbook_id, is_public: flag, allow_collect: flag };
    },
  );

  api.post(
    '/workbook/deleteCustom',
    { schema: { body: Type.Object(book) } },
    async ({ learner, body }): Promise<WorkbookDeletion> => {
      // Awaited, so that the answer says deleted only after the removal has succeeded.
      await ownBooks.remove(learner.id, body.workbook_id);
      return { ...body, deleted: 1 };
    },
  );

  // Answers with counts: a known word that the book takes, a new one and a blank one give one
  // added, one pending and one failed.
  api.post('/workbook/submitMissingWords', { schema: { body: MissingWords } }, async ({ learner, body }) =>
    waitingWords.submit(learner.id, body.workbook_id, body.words),
  );

  api.post('/workbook/importCsvPreview', { config: { loggedOutStatus: 401 } }, async (request) => {
    // One byte more than is allowed tells a file that is too large, whose rest is not kept.
    const part = await request.file({ limits: { fileSize: MAX_CSV_BYTES + 1 } }).catch(() => undefined);
    // A file part that could not be read ends here too, because the catch turns its failure into
    // undefined.
    if (!part) throw new Refusal('请选择 CSV 文件');
    // Node's own `buffer` goes through a Blob: with many tables at once that holds the thread twice as long.
    const chunks = (await Readable.from(contentOf(part.file)).toArray()) as Buffer[];
    return previewCsv(request.learner.id, dictionary, Buffer.concat(chunks));
  });
};
