/*
 * Leads the word pages to one fixed entry, the article page to the first article listed, and the
 * search pages to words encoded for the query.
 */
import type { Learner } from '../kit/install';
import type { Addresses } from './address';

/**
 * A missing entry does not throw here: the query would read "id=undefined".
 */
const cat = ({ install }: Learner): string => `id=${install.house.dictionary.named('猫', 'ねこ')?.id}`;

export default {
  'pages/word/detail': cat,
  'pages/word/comments': cat,
  'pages/word/pronunciation': cat,
  'pages/search/index': `q=${encodeURIComponent('日本')}`,
  'pages/search/cnresult': `word=${encodeURIComponent('吃')}`,
  'pages/article/detail': async (learner) =>
    `id=${(await learner.get<{ list: { id: number }[] }>('/article/list')).list[0]?.id}`,
} satisfies Addresses;
