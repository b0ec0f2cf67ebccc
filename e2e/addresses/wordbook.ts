/*
 * Prepares joined, created, starred and wrong words for the wordbook pages, with the n5 book as
 * their common source. The same eight words serve throughout, so a page can be opened on a word
 * that a helper has just starred. Pages that list what belongs to the learner get an empty query.
 */
import { catalogueBook } from '../../server/learning/testing';
import type { NewWorkbook } from '../../contract/vocabulary/workbook';
import type { Learner } from '../kit/install';
import type { Addresses } from './address';

const n5 = ({ install }: Learner): number => catalogueBook(install.house, 'n5');

/**
 * Takes places 300 to 307 of the book. Each call gives the same eight ids as long as the book is
 * unchanged.
 */
const someWords = (learner: Learner): number[] => learner.install.house.workbooks.words(n5(learner)).slice(300, 308);

/** Answers the folder that they went into. */
function starWords(learner: Learner): number {
  const { favorites } = learner.install.house;
  // All eight words are toggled, but only the first result is kept, for its folder. This relies on
  // words not starred before.
  const [first] = someWords(learner).map((id) => favorites.toggle(learner.id, id));
  // Made after the starring, so it stays empty and gives the pages a second folder to show.
  favorites.create(learner.id, { name: '考前再看一遍', color: '#3b82f6', type: 'custom' });
  return first!.folder!.id;
}

export default {
  'pages/wordbook/select': async (learner) => {
    await learner.post('/workbook/join', { workbook_id: n5(learner) });
    await learner.post('/study_setting/save', { guide_wordbook_select: 1 });
    return 'selection_mode=today';
  },
  'pages/wordbook/create': async (learner) => {
    const book = { title: '我的词本', entry_ids: someWords(learner) };
    const { workbook_id: id } = await learner.post<NewWorkbook>('/workbook/create', book);
    // Uses the id that the server gave the new book; the title is encoded because it is not plain
    // ASCII.
    return `mode=append&workbook_id=${id}&title=${encodeURIComponent(book.title)}`;
  },
  'pages/wordbook/index': (learner) => `workbook_id=${n5(learner)}`,
  'pages/wordbook/filter': (learner) => `workbook_id=${n5(learner)}&level=2`,
  'pages/wordbook/wrong': (learner) => {
    for (const id of someWords(learner)) learner.install.house.wrongWords.add(learner.id, id, n5(learner));
    return '';
  },
  'pages/wordbook/collect': (learner) => {
    starWords(learner);
    return '';
  },
  'pages/wordbook/folder-picker': (learner) => {
    starWords(learner);
    // The first of the words starred above, so the picker opens on a word that already lies in a
    // folder.
    return `entry_id=${someWords(learner)[0]}`;
  },
  'pages/wordbook/folder-detail': (learner) => `id=${starWords(learner)}&name=${encodeURIComponent('我的收藏')}`,
} satisfies Addresses;
