import { endpointsBelow } from './request/endpoints';

const own = endpointsBelow('/note/');
const community = endpointsBelow('/note_community/');

/** The learner's own notes, and the public ones of everybody. */
export const noteApi = {
  list: own.get('list'),
  detail: own.get('detail'),
  create: own.post('create'),
  update: own.post('update'),
  delete: own.post('delete'),
  communityFeed: community.get('feed'),
  communityDetail: community.get('detail'),
  communityToggleLike: community.post('toggleLike'),
  communityToggleFavorite: community.post('toggleFavorite'),
  communityCommentList: community.get('commentList'),
  communityCommentCreate: community.post('commentCreate'),
  communityCommentDelete: community.post('commentDelete'),

  // Our server has no endpoint for these, and no page calls them.
  tags: own.get('tags'),
  batchDelete: own.post('batchDelete'),
  communityPublish: community.post('publish'),
};
