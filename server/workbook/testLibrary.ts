/*
 * Gives tests a server whose dictionary and catalogue have known contents, and short forms of the
 * workbook requests they repeat. A test calls `library` first and takes its callers and the two
 * book ids from there. The request helpers then act for one caller and, but for `study`, pass the
 * answer through `granted`.
 */
import type { CompiledWordbook } from '../../contract/content';
import type { LearningDashboard, WorkbookEntries } from '../../contract/vocabulary/workbook';
import { testWord } from '../dictionary/testWord';
import { catalogueBook, granted } from '../learning/testing';
import { type Caller, testServer } from '../testing';

/** Helps tests of books. */

export const idsUpTo = (count: number, from = 1): number[] => Array.from({ length: count }, (_, index) => from + index);

export const book = (key: string, ...chapters: number[][]): CompiledWordbook => ({
  key,
  title: key,
  category: 'jlpt',
  category_secondary: '',
  level: 5,
  cover: '',
  intro: '',
  chapters: chapters.map((entry_ids, index) => ({ title: `第${index + 1}课`, entry_ids })),
});

export async function library() {
  const server = await testServer();
  const { house } = server;
  // A word that the dictionary lacks is in no book, so an id above 45, such as 99, drops out.
  house.dictionary.replace(
    idsUpTo(45).map((id) => testWord({ id, headword: `語${id}`, kana: 'ご', gloss: `词${id}` })),
  );
  // Words 7 and 8 stand in both books, which lets tests see what carries over from one to the
  // other.
  house.catalogue.replace([book('first', [1, 2, 3], [4, 5, 6, 7, 8]), book('second', [7, 8, 9])]);
  return { ...server, first: catalogueBook(house, 'first'), second: catalogueBook(house, 'second') };
}

export const dashboard = async (phone: Caller, query = {}) =>
  granted(await phone.get<LearningDashboard>('/workbook/current', query));

export const listed = async (phone: Caller, query = {}) =>
  granted(await phone.get<WorkbookEntries>('/workbook/entries', query)).list.map(({ id }) => id);

/**
 * Hands back the raw answer, since tests also read refusals and the count of failed words from it.
 */
export const study = (phone: Caller, bookId: number, ids: number[]) =>
  phone.post('/workbook/batchSaveEntryState', {
    workbook_id: bookId,
    items: ids.map((id) => ({ entry_id: id, familiarity: 1, mark_type: 'simple' })),
  });

/** Makes a book as the page does, and answers its id. */
export const makeBook = async (phone: Caller, fields: object): Promise<number> =>
  granted(await phone.post<{ workbook_id: number }>('/workbook/create', { title: '我的词本', ...fields })).workbook_id;
