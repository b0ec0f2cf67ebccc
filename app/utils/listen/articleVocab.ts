import { listenApi } from '../../api/listenApi';
import { type Fields, recordOf, recordsOf, textIn } from '../records/fields';
import { positiveId } from '../records/positiveId';
import { decodedIn } from './text/subtitleLine';

/** A key word of an article. */
export interface ArticleVocabItem {
  text: string;
  furi: string;
  roma: string;
  pos: string;
  cn: string;
  entryId: number;
  /** The first that it stands in; 0 where the server gave none. */
  lineId: number;
}

const readItem = (row: Fields): ArticleVocabItem => ({
  text: decodedIn(row, 'text'),
  furi: decodedIn(row, 'furi', 'kana'),
  roma: decodedIn(row, 'roma', 'romaji'),
  pos: textIn(row, 'pos', 'type') || '词',
  cn: decodedIn(row, 'cn'),
  entryId: positiveId(row['entry_id']),
  lineId: positiveId(row['line_id']),
});

export async function fetchArticleVocab(id: number) {
  const data = recordOf((await listenApi.articleVocab({ id })).data);
  const article = recordOf(data['article']);
  return {
    title: textIn(article, 'title'),
    level: textIn(article, 'level'),
    vocab: recordsOf(data['list']).map(readItem),
  };
}
