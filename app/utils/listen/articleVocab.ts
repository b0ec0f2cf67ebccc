/*
 * Asks the server for the key words of an article and turns each row into an item with fixed field
 * names. The article's title and level come back beside the list.
 */
import type { ListenKeyWord } from '../../../contract/listening';
import type { ArticleVocab } from '../../../contract/listeningAnswers';
import { listenApi } from '../../api/listenApi';
import { type FieldsOf, recordOf, recordsOf, textIn } from '../records/fields';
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

/**
 * The reading, its romanization and the part of speech each have a second field name that a row
 * may use. A row without a part of speech is labelled with the general "词".
 */
const readItem = (row: FieldsOf<ListenKeyWord, 'kana' | 'romaji' | 'type'>): ArticleVocabItem => ({
  text: decodedIn(row, 'text'),
  furi: decodedIn(row, 'furi', 'kana'),
  roma: decodedIn(row, 'roma', 'romaji'),
  pos: textIn(row, 'pos', 'type') || '词',
  cn: decodedIn(row, 'cn'),
  entryId: positiveId(row.entry_id),
  lineId: positiveId(row.line_id),
});

/**
 * A failed request is not caught here, so the caller has to handle the rejection.
 */
export async function fetchArticleVocab(id: number) {
  const data = recordOf<ArticleVocab>((await listenApi.articleVocab({ id }, { silent: true })).data);
  const article = recordOf<ArticleVocab['article']>(data.article);
  return {
    title: textIn(article, 'title'),
    level: textIn(article, 'level'),
    vocab: recordsOf(data.list).map(readItem),
  };
}
