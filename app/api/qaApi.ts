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
  questionSelectBestAnswer: post('questionSelectBestAnswer'),
  answerList: get('answerList'),
  answerCreate: post('answerCreate'),
  answerToggleLike: post('answerToggleLike'),
};
