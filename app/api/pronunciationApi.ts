/*
 * Lists, creates, likes and removes pronunciations; `remove` posts to the path `delete`.
 */
import { endpointsBelow } from './request/endpoints';

const { get, post } = endpointsBelow('/pronunciation/');

/** How learners say a word. */
export const pronunciationApi = {
  list: get('list'),
  create: post('create'),
  toggleLike: post('toggleLike'),
  remove: post('delete'),
};
