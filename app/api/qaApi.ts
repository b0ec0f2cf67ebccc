import { endpointsBelow } from './request/endpoints';

const { get, post } = endpointsBelow('/qa/');

/** Questions that learners ask one another. */
export const qaApi = {
  tagList: get('tagList'),
  questionList: get('questionList'),
  questionDetail: get('questionDetail'),
  questionCreate: post('questionCreate'),
  questionToggleLike: post('questionToggleLike'),
  questionToggleFavorite: post('questionToggleFavorite'),
  questionFavorites: get('questionFavorites'),
  answerCreate: post('answerCreate'),
  answerToggleLike: post('answerToggleLike'),

  // Our server has no endpoint for these, and no page calls them.
  questionSelectBestAnswer: post('questionSelectBestAnswer'),
  answerList: get('answerList'),
};
