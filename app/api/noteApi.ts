import { endpointsBelow } from './request/endpoints';

const own = endpointsBelow('/note/');
const community = endpointsBelow('/note_community/');

/** The learner's own notes, and the public ones of everybody. */
export const noteApi = {
  list: own.get('list'),
  detail: own.get('detail'),
  tags: own.get('tags'),
  create: own.post('create'),
  update: own.post('update'),
  delete: own.post('delete'),
  batchDelete: own.post('batchDelete'),
  communityFeed: community.get('feed'),
  communityDetail: community.get('detail'),
  communityPublish: community.post('publish'),
  communityToggleLike: community.post('toggleLike'),
  communityToggleFavorite: community.post('toggleFavorite'),
  communityCommentList: community.get('commentList'),
  communityCommentCreate: community.post('commentCreate'),
  communityCommentDelete: community.post('commentDelete'),
};
