/*
 * Loads one dialogue through the video detail endpoint and turns it into a title, one sound
 * address and subtitle lines.
 */
import type { MediaDetail } from '../../../contract/listeningAnswers';
import { listenApi } from '../../api/listenApi';
import { mediaFileUrl } from '../audio/wordAudioUrl';
import { recordOf, recordsOf, textIn } from '../records/fields';
import { decodedIn, type ListenSubtitleLine, readSubtitleLine } from './text/subtitleLine';

interface Dialogue {
  title: string;
  /** The sound of all its lines. */
  audioUrl: string;
  sentences: ListenSubtitleLine[];
}

/**
 * Makes a new object and array at each call, so no two holders share the same list.
 */
export const noDialogue = (): Dialogue => ({ title: '', audioUrl: '', sentences: [] });

export async function fetchDialogue(mediaId: number, topicId: number): Promise<Dialogue> {
  // Spreading false adds nothing, so a topic id of 0 or less leaves topic_id out of the query.
  const query = { id: mediaId, ...(topicId > 0 && { topic_id: topicId }) };
  const data = recordOf<MediaDetail>((await listenApi.videoDetail(query, { silent: true })).data);
  const video = recordOf<MediaDetail['video']>(data.video);
  return {
    title: decodedIn(video, 'title'),
    audioUrl: mediaFileUrl(textIn(video, 'audio_url', 'video_url')),
    sentences: recordsOf(data.subtitles).map(readSubtitleLine),
  };
}
