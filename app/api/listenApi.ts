import { endpointsBelow } from './request/endpoints';
import { apiGet, apiPost, apiUpload, type Parameters } from './request/request';

const { get, post } = endpointsBelow('/listen/');

/** What a recorded sentence belongs to. */
interface ListenRecording {
  filePath: string;
  mediaId?: number;
  lineId?: number;
  articleId?: number;
  sentenceId?: number;
  /** Of `total` sentences. */
  done?: number;
  total?: number;
}

/** Scenes, videos and articles to listen to and to speak after, and what the learner recorded. */
export const listenApi = {
  home: get('home'),
  history: get('history'),
  sceneGroups: get('sceneGroups'),
  scenes: get('scenes'),
  sceneCollection: get('sceneCollection'),
  sceneTopics: get('sceneTopics'),
  videos: get('videos'),
  videoDetail: get('videoDetail'),
  toggleSceneFavorite: post('toggleSceneFavorite'),
  toggleTopicFavorite: post('toggleTopicFavorite'),
  toggleVideoFavorite: post('toggleVideoFavorite'),
  recordings: get('recordings'),
  deleteRecording: post('deleteRecording'),
  getAbSetting: get('abSetting'),
  saveAbSetting: post('abSetting'),
  createShare: post('shareCreate'),
  getFollowSetting: () => apiGet('/user/followsetting'),
  saveFollowSetting: (setting: Parameters) => apiPost('/user/followsetting', setting),
  articles: get('articles'),
  articleDetail: get('articleDetail'),
  articleVocab: get('articleVocab'),
  toggleArticleFavorite: post('toggleArticleFavorite'),
  uploadRecording: ({ filePath, mediaId, lineId, articleId, sentenceId, done = 0, total = 0 }: ListenRecording) =>
    apiUpload('/common/upload', filePath, {
      done: String(done),
      total: String(total),
      ...(mediaId && { media_id: String(mediaId) }),
      ...(lineId && { line_id: String(lineId) }),
      ...(articleId && { article_id: String(articleId) }),
      ...(sentenceId && { sentence_id: String(sentenceId) }),
    }),

  // Our server has no endpoint for these, and no page calls them.
  saveRecording: post('saveRecording'),
  resolveShare: get('shareResolve'),
};
