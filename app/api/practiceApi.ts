import { type ExamAnalytics, withExamAnalyticsHook } from '../utils/exam/examAnalyticsHooks';
import { type Endpoint, endpointsBelow } from './request/endpoints';
import type { Parameters } from './request/request';

const { get, post } = endpointsBelow('/practice/');

/** Tells the server which shape of listening material the app understands. */
const withListening =
  (endpoint: Endpoint): Endpoint =>
  (query, options) =>
    endpoint({ ...query, listening_contract: 'mixed_audio_groups_v1' }, options);

/** The hook hears what the page asked for, not what was added to it. */
const reported =
  (hook: keyof ExamAnalytics, endpoint: Endpoint, defaults: Parameters = {}): Endpoint =>
  (record = {}, options) =>
    withExamAnalyticsHook(endpoint(record, options), hook, { ...defaults, ...record });

/** Exam practice: papers, sessions from start to score, analysis, statistics and favourite questions. */
export const practiceApi = {
  examTypeTree: get('examTypeTree'),
  paperList: get('paperList'),
  paperDetail: get('paperDetail'),
  paperRecords: get('paperRecords'),

  sessionOngoing: withListening(get('sessionOngoing')),
  sessionStart: reported('onSessionStart', post('sessionStart')),
  redoWrongCreate: reported('onSessionStart', post('redoWrongCreate'), { mode: 'redo_wrong' }),
  sessionState: get('sessionState'),
  sessionQuestions: reported('onSessionQuestions', withListening(get('sessionQuestions'))),
  sessionContentRevision: get('sessionContentRevision'),

  subjectVocabAnswer: get('subjectVocabAnswer'),
  subjectGrammarAnswer: get('subjectGrammarAnswer'),
  subjectClozeAnswer: get('subjectClozeAnswer'),
  answerSubmitV2: reported('onAnswerSubmit', post('answerSubmitV2')),
  markToggle: post('markToggle'),
  jumpQuestion: post('jumpQuestion'),
  submit: reported('onSessionSubmit', post('submit')),
  scoreDetail: get('scoreDetail'),
  reviewListeningMaterial: get('reviewListeningMaterial'),
  history: get('history'),
  stats: get('stats'),

  favoriteList: get('favoriteList'),
  favoriteAdd: post('favoriteAdd'),
  favoriteRemove: post('favoriteRemove'),

  // Our server has no endpoint for these, and no page calls them.
  examTypeSubjects: get('examTypeSubjects'),
  homeOverview: get('homeOverview'),
  sessionCreate: reported('onSessionStart', post('sessionCreate')),
  subjectListeningAnswer: get('subjectListeningAnswer'),
  subjectReadingAnswer: get('subjectReadingAnswer'),
  answerSubmit: post('answerSubmit'),
  answerCard: get('answerCard'),
  submitPreview: get('submitPreview'),
  sessionResult: get('sessionResult'),
  scoreActions: get('scoreActions'),
  analysisList: get('analysisList'),
  analysisDetail: get('analysisDetail'),
  essayFeedback: post('essayFeedback'),
};
