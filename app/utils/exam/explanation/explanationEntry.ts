import { platform } from '../../../../platform/current';
import type { PageQuery } from '../../../../platform/platform';
import type { Fields } from '../../records/fields';
import { decodeText } from '../../text/decodeText';
import { returnToExamList, returnToPaperDetail } from '../routing/examReturns';
import { nonNegativeIdParam, oneOf, positiveIdParam } from '../routing/queryParams';
import { buildExplanationReturnUrl, explanationModes, familyParam } from './explanationUrls';
import type { ExpectedQuestion } from './questionExplanation';

/** The question that an explanation page was opened for. */
export interface ExplanationEntry extends ExpectedQuestion {
  /** What the learner knows the question by, where that is not its number in the session; else 0. */
  shownNo: number;
  /** The whole address, decoded: it leads back. */
  query: Fields;
}

/** `null` unless the address names one question of one session. Without `needsItem` its number is enough. */
export function readExplanationEntry(address: PageQuery, { needsItem = true } = {}): ExplanationEntry | null {
  const query = Object.fromEntries(Object.entries(address).map(([name, value]) => [name, decodeText(value)]));
  const entry = {
    sessionId: positiveIdParam(query['session_id']),
    itemId: positiveIdParam(query['question_item_id']),
    paperId: nonNegativeIdParam(query['paper_id']),
    questionNo: Number(positiveIdParam(query['question_no'] || query['question'])),
  };
  const { itemId, ...place } = entry;
  const isWhole =
    Object.values(place).every(Boolean) && (itemId || !needsItem) && oneOf(explanationModes, query['mode']);
  return isWhole ? { ...entry, shownNo: Number(positiveIdParam(query['shown_no'])), query } : null;
}

/** To the page below. Without one: to the page that the explanation belongs to, else to its paper, else to the lists. */
export async function leaveExplanation(entry: ExplanationEntry | null, source: string): Promise<void> {
  const { nav } = platform;
  await nav.back().catch(() => {
    if (!entry) return returnToExamList();
    const { query, paperId, questionNo } = entry;
    return nav
      .redirect(buildExplanationReturnUrl({ ...query, question_no: questionNo, source }))
      .catch(() =>
        paperId === '0' ? returnToExamList() : returnToPaperDetail({ source: familyParam(source), paperId }),
      );
  });
}
