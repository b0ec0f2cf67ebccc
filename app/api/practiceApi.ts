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
  examTypeSubjects: get('examTypeSubjects'),
  homeOverview: get('homeOverview'),
  paperList: get('paperList'),
  paperDetail: get('paperDetail'),
  paperRecords: get('paperRecords'),

  sessionOngoing: withListening(get('sessionOngoing')),
  sessionStart: reported('onSessionStart', post('sessionStart')),
  sessionCreate: reported('onSessionStart', post('sessionCreate')),
  redoWrongCreate: reported('onSessionStart', post('redoWrongCreate'), { mode: 'redo_wrong' }),
  sessionState: get('sessionState'),
  sessionQuestions: reported('onSessionQuestions', withListening(get('sessionQuestions'))),
  sessionContentRevision: get('sessionContentRevision'),

  subjectVocabAnswer: get('subjectVocabAnswer'),
  subjectGrammarAnswer: get('subjectGrammarAnswer'),
  subjectListeningAnswer: get('subjectListeningAnswer'),
  subjectReadingAnswer: get('subjectReadingAnswer'),
  subjectClozeAnswer: get('subjectClozeAnswer'),

  answerSubmit: post('answerSubmit'),
  answerSubmitV2: reported('onAnswerSubmit', post('answerSubmitV2')),
  markToggle: post('markToggle'),
  answerCard: get('answerCard'),
  jumpQuestion: post('jumpQuestion'),
  submitPreview: get('submitPreview'),
  submit: reported('onSessionSubmit', post('submit')),

  sessionResult: get('sessionResult'),
  scoreDetail: get('scoreDetail'),
  reviewListeningMaterial: get('reviewListeningMaterial'),
  scoreActions: get('scoreActions'),
  analysisList: get('analysisList'),
  analysisDetail: get('analysisDetail'),
  history: get('history'),
  stats: get('stats'),

  favoriteList: get('favoriteList'),
  favoriteAdd: post('favoriteAdd'),
  favoriteRemove: post('favoriteRemove'),
  essayFeedback: post('essayFeedback'),
};
