import { endpointsBelow } from './request/endpoints';

const { get, post } = endpointsBelow('/article/');

/** Pieces for reading. The paths differ in case, as the server knows them. */
export const articleApi = {
  list: get('list'),
  detail: get('detail'),
  toggleLike: post('togglelike'),
  toggleFavorite: post('togglefavorite'),
  comments: get('comments'),
  comment: post('comment'),
  commentDelete: post('commentDelete'),

  // Our server has no endpoint for these, and no page calls them.
  featured: get('featured'),
};
