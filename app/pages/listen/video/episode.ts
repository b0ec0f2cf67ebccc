/*
 * Turns the server's answer about one video into the plain values that the page shows, and a
 * failure code into a text with the label of its button. The answer is read field by field as
 * untyped data, so a missing or odd field becomes a default and does not break the page. Only an
 * answer without a video record counts as a failure.
 */
import type { MediaDetail } from '../../../../contract/listeningAnswers';
import { listenApi } from '../../../api/listenApi';
import { mediaFileUrl } from '../../../utils/audio/wordAudioUrl';
import { decodedIn } from '../../../utils/listen/text/subtitleLine';
import { readTimedLine, type TimedLine } from '../../../utils/listen/video/timedLine';
import { type FieldsOf, isRecord, recordOf, recordsOf, textIn, wordIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';

export interface VideoVocabRow {
  text: string;
  furi: string;
  roma: string;
  cn: string;
  /** In Chinese. */
  type: string;
  /**
   * Taken from line_id, or from sentence_id where that yields no usable id.
   */
  lineId: number;
}

interface VideoEpisode {
  title: string;
  topic: string;
  thumb: string;
  videoUrl: string;
  audioUrl: string;
  /** Seconds. */
  duration: number;
  fav: boolean;
  /** Absent where the answer has no list of them. */
  subtitles?: TimedLine[];
  vocab: VideoVocabRow[];
  vocabLocked: boolean;
}

/**
 * A function, so that each caller gets an object and a vocab list of its own to change.
 */
export const emptyEpisode = (): VideoEpisode => ({
  title: '',
  topic: '',
  thumb: '',
  videoUrl: '',
  audioUrl: '',
  duration: 0,
  fav: false,
  vocab: [],
  vocabLocked: false,
});

export async function fetchEpisode(id: number): Promise<VideoEpisode> {
  const { video, fav, subtitles, vocab, vocab_locked } = recordOf<MediaDetail>(
    (await listenApi.videoDetail({ id }, { silent: true })).data,
  );
  // An empty record passes, and then gives empty texts and a duration of 0.
  if (!isRecord<MediaDetail['video']>(video)) throw new Error('media_detail_invalid');
  return {
    title: decodedIn(video, 'title'),
    topic: decodedIn(video, 'topic'),
    thumb: textIn(video, 'cover_image'),
    videoUrl: mediaFileUrl(wordIn(video, 'video_url')),
    audioUrl: mediaFileUrl(wordIn(video, 'audio_url')),
    duration: Number(video.duration_sec) || 0,
    fav: Boolean(fav),
    subtitles: Array.isArray(subtitles) ? recordsOf(subtitles).map(readTimedLine) : undefined,
    vocab: recordsOf<FieldsOf<MediaDetail['vocab'][number], 'sentence_id'>>(vocab).map((row) => ({
      text: decodedIn(row, 'text'),
      furi: decodedIn(row, 'furi'),
      roma: decodedIn(row, 'roma'),
      cn: decodedIn(row, 'cn'),
      type: textIn(row, 'type') || '词',
      lineId: positiveId(row.line_id) || positiveId(row.sentence_id),
    })),
    vocabLocked: Number(vocab_locked) === 1,
  };
}

const detailFailures: Readonly<Record<string, { text: string; action: string }>> = {
  media_id_required: { text: '视频参数缺失，请返回列表重新进入', action: '返回列表' },
  vip_required: { text: '该视频为会员专享内容', action: '查看会员权益' },
  media_not_found: { text: '视频已下架或不存在', action: '重新加载' },
};

/**
 * Object.hasOwn keeps a code such as 'toString' from finding something inherited. Codes outside
 * the table get the general text and an offer to load again.
 */
export const detailFailureOf = (code: string) =>
  Object.hasOwn(detailFailures, code) ? detailFailures[code]! : { text: '视频详情加载失败', action: '重新加载' };
