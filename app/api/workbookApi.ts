/*
 * Gives each wordbook action a caller below one common path. Most are made by `get` and `post`, so
 * parameters and options are up to the caller; a few are written out because they take no
 * parameters or send a file. Some names share an endpoint: `setCurrent` and `join` both post to
 * `join`, so a change to that endpoint touches both. The object is also passed as a value, for
 * example to the dashboard refresh that follows a read of the user's record.
 */
import { endpointsBelow } from './request/endpoints';
import { apiGet, apiUpload } from './request/request';

const { get, post } = endpointsBelow('/workbook/');

/** Wordbooks, daily learning tasks and the practice between them. Silence, time-outs and checks are the callers'. */
export const workbookApi = {
  getCurrent: get('current'),
  getEntries: get('entries'),
  // Reads the same address as `getList`, but without parameters or options. It therefore shows its
  // error toasts and waits for the default time-out.
  getIndex: () => apiGet('/workbook/index'),
  getList: get('index'),
  my: get('my'),
  collections: get('collections'),
  setCollection: post('collectionSet'),
  setCurrent: post('join'),
  join: post('join'),
  myQuit: post('myQuit'),
  restartCompleted: post('restartCompleted'),
  saveTodaySelection: post('todaySelectionSave'),
  batchSaveEntryState: post('batchSaveEntryState'),
  // Takes no options either, so a failure is shown to the learner even when the caller could do
  // without the answer.
  trainingCapabilities: () => apiGet('/workbook/trainingCapabilities'),
  handwritingKanaSubmit: post('handwritingKanaSubmit'),
  vocabModeStart: post('vocabModeStart'),
  todayPlan: get('todayPlan'),

  learningTaskCreate: post('learningTaskCreate'),
  learningTaskWarmup: post('learningTaskWarmup'),
  learningTaskPrepare: post('learningTaskPrepare'),
  learningTaskPrepareClassicGroup: post('learningTaskPrepareClassicGroup'),
  learningTaskPreparationState: get('learningTaskPreparationState'),
  learningTaskPreparationCancel: post('learningTaskPreparationCancel'),
  learningTaskState: get('learningTaskState'),

  classicPracticePrepare: post('classicPracticePrepare'),
  classicPracticePreview: post('classicPracticePreview'),
  classicPracticeCreate: post('classicPracticeCreate'),
  classicPracticeState: get('classicPracticeState'),
  classicPracticeAnswer: post('classicPracticeAnswer'),
  classicPracticeCardViewed: post('classicPracticeCardViewed'),
  classicPracticeExit: post('classicPracticeExit'),
  classicPracticeRemediationPrepare: post('classicPracticeRemediationPrepare'),
  classicPracticeContentRevision: get('classicPracticeContentRevision'),

  speedSessionCreate: post('speedSessionCreate'),
  speedSessionGroup: get('speedSessionGroup'),
  speedSessionSubmit: post('speedSessionSubmit'),
  challengeSessionStatus: get('challengeSessionStatus'),
  challengeSelectPreview: get('challengeSelectPreview'),
  challengeSelectSubmit: post('challengeSelectSubmit'),
  questQuestions: get('questQuestions'),
  walkmanSessionCreate: post('walkmanSessionCreate'),
  walkmanSessionSubmit: post('walkmanSessionSubmit'),
  kanaChart: get('kanaChart'),

  create: post('create'),
  addEntries: post('addEntries'),
  submitMissingWords: post('submitMissingWords'),
  // Resolves to the `data` of the answer alone, not to an envelope as the calls around it do, so
  // there is no `code` to check. Failures are always shown as a toast, and the time limit is the
  // fixed 30 seconds.
  importCsvPreview: (filePath: string) => apiUpload('/workbook/importCsvPreview', filePath),
  setVisibility: post('setVisibility'),
  deleteCustom: post('deleteCustom'),
  removeEntry: post('removeEntry'),

  // Our server has no endpoint for these, and no page calls them.
  saveEntryState: post('saveEntryState'),
  challengeSessionCreate: post('challengeSessionCreate'),
  challengeSelectState: get('challengeSelectState'),
  walkmanSessionState: get('walkmanSessionState'),
  kanaDetail: get('kanaDetail'),
  getTools: () => apiGet('/workbook/tools'),
};

/**
 * Derived from the object, so an endpoint that is added, renamed or removed above changes the type
 * as well, and code that takes the API as an argument is checked against it.
 */
export type WorkbookApi = typeof workbookApi;
