import type { ApiEnvelope } from '../../../contract/envelope';
import type { FavoriteState as FavoriteAnswer } from '../../../contract/exam/session';
import type { practiceApi } from '../../api/practiceApi';
import { type FieldsOf, isRecord, recordOf, textIn } from '../records/fields';
import { firstNumber } from './questions/itemFields';
import type { QuestionFields } from './questions/questionFields';

/** The data of an answer that says what was asked for; a server that answers otherwise has not done it. */
function requireFavoriteState(
  answer: ApiEnvelope,
  expected: 0 | 1,
  errorCode: 'favorite_add_unconfirmed' | 'favorite_remove_unconfirmed',
): FieldsOf<FavoriteAnswer, 'id'> {
  const { data } = answer;
  if (!isRecord<FieldsOf<FavoriteAnswer, 'id'>>(data) || Number(data.is_favorited) !== expected)
    throw new Error(errorCode);
  return data;
}

interface FavoriteContext {
  sessionId?: number | string;
  paperId?: number | string;
  examTitle?: string;
  bookName?: string;
  /** These three for a question that does not say them itself. */
  questionNo?: number;
  questionType?: string;
  unitName?: string;
}

interface FavoriteState {
  is_favorited: 0 | 1;
  favorite_id: number;
}

/** Adds the question to the favourites or takes it out. Rejects unless the server confirms it; the question is not changed. */
export async function toggleQuestionFavorite(
  api: Pick<typeof practiceApi, 'favoriteAdd' | 'favoriteRemove'>,
  question: unknown,
  favorite: boolean,
  context: FavoriteContext = {},
): Promise<FavoriteState> {
  const item: FieldsOf<QuestionFields, 'type' | 'unit_name'> = recordOf(question);
  const knownId = firstNumber(item.favorite_id);
  const identity = {
    question_item_id: firstNumber(item.question_item_id, item.id),
    session_id: context.sessionId || 0,
    question_no: firstNumber(item.question_no, item.local_question_no, context.questionNo),
  };
  if (identity.question_item_id <= 0) throw new Error('question_item_required');

  if (!favorite) {
    requireFavoriteState(
      await api.favoriteRemove(knownId > 0 ? { id: knownId } : identity),
      0,
      'favorite_remove_unconfirmed',
    );
    return { is_favorited: 0, favorite_id: 0 };
  }
  const answer = await api.favoriteAdd({
    ...identity,
    paper_id: context.paperId || 0,
    exam_title: context.examTitle ?? '',
    question_type: textIn(item, 'question_type', 'type') || (context.questionType ?? ''),
    unit_name: textIn(item, 'unit_name', 'section_name') || (context.unitName ?? ''),
    book_name: context.bookName ?? '',
  });
  const added = requireFavoriteState(answer, 1, 'favorite_add_unconfirmed');
  return { is_favorited: 1, favorite_id: firstNumber(added.favorite_id, added.id, knownId) };
}
