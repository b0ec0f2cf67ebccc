/*
 * Supplies the queries for the gaokao and kaoyan pages. Lists, details and errors that need a
 * history get it by handing in a whole paper first; the score and analysis pages take the session
 * id that this yields. The remaining pages open with a fixed query and no preparation.
 */
import type { Learner } from '../kit/install';
import type { Addresses } from './address';
import { finished } from './questions';

const GAOKAO = { mode: 'full', paper_id: 61 };
const KAOYAN = { mode: 'full', paper_id: 71 };

/**
 * Drops the session id and answers the given query instead: after(KAOYAN, 'paper_id=71') hands in
 * paper 71 and then opens its detail page. The paper is handed in only when the returned function
 * runs.
 */
const after = (paper: object, query: string) => async (learner: Learner) => {
  await finished(learner, paper);
  return query;
};

export default {
  'pages/exam/gaokao': after(GAOKAO, ''),
  'pages/exam/gaokao-list': after(GAOKAO, 'type=real'),
  'pages/exam/gaokao-detail': after(GAOKAO, 'paper_id=61'),
  'pages/exam/kaoyan-list': 'type=mock',
  'pages/exam/kaoyan-detail': after(KAOYAN, 'paper_id=71'),
  'pages/exam/kaoyan-errors': after(KAOYAN, ''),
  'pages/exam/gaokao-special-list': `type=${encodeURIComponent('完形专项训练')}`,
  'pages/exam/kaoyan-special-list': `type=${encodeURIComponent('日译汉')}`,
  'pages/exam/gaokao-listen': 'mode=full&paper_id=61&section_code=listening',
  'pages/exam/gaokao-cloze1': 'mode=special&source=kaoyan&exam_type_id=7&section_code=cloze',
  'pages/exam/gaokao-cloze2': 'mode=special&paper_id=61&question=11',
  'pages/exam/gaokao-essay': 'mode=special&source=gaokao&exam_type_id=6&section_code=writing',
  'pages/exam/kaoyan-translate': 'mode=special&exam_type_id=7',
  'pages/exam/gaokao-score': (learner) => finished(learner, GAOKAO),
  'pages/exam/kaoyan-score': (learner) => finished(learner, KAOYAN),
  'pages/exam/gaokao-analysis': (learner) => finished(learner, GAOKAO),
  'pages/exam/others-detail': `title=${encodeURIComponent('大学日语四级')}&desc=2026&level=CJT4`,
} satisfies Addresses;
