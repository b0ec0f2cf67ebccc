import { endpointsBelow } from './request/endpoints';

const { get, post } = endpointsBelow('/comment/');

/** What learners say about a word. */
export const commentApi = {
  list: get('list'),
  create: post('create'),
  replies: get('replies'),
  delete: post('delete'),
  toggleLike: post('toggleLike'),
};
