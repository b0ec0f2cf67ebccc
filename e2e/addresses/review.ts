/*
 * Fills the review pages with scheduled or wrong words written directly into the house, and leaves
 * the speed page its book and a guide already seen.
 */
import { catalogueBook } from '../../server/learning/testing';
import { firstWords, scheduleWords } from '../../server/review/testing';
import type { Learner } from '../kit/install';
import type { Addresses } from './address';

function withWordsDue({ id, install: { house } }: Learner): string {
  // Skips the first 100 words and schedules the 20 after them, numbers 101 to 120.
  scheduleWords(house, id, firstWords(house, 120).slice(100));
  return '';
}

export default {
  'pages/learn/speed': async (learner) => {
    await learner.post('/study_setting/save', { guide_speed: 1 });
    return `workbook_id=${catalogueBook(learner.install.house, 'n4')}`;
  },
  'pages/review/wait': withWordsDue,
  'pages/review/session': withWordsDue,
  'pages/review/done': 'selected=20&practiced=17&completed=14',
  'pages/review/index': ({ id, install: { house } }) => {
    // Numbers 101 to 105, five wrong words.
    for (const entryId of firstWords(house, 105).slice(100)) house.wrongWords.add(id, entryId);
    return '';
  },
} satisfies Addresses;
