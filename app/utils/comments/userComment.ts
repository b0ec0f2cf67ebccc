import type { WordComment } from '../../../contract/comment';
import { mediaUrl } from '../pictures/mediaUrl';
import { type FieldsOf, recordsOf, textIn, wordIn } from '../records/fields';
import { type PagedList, pagedList } from '../lists/pagedList';
import { positiveId } from '../records/positiveId';
import { relativeTime, unixSeconds } from '../time/timeText';

/** A comment, or a reply to one. */
export interface UserComment {
  id: number;
  userId: number;
  nickname: string;
  avatar: string;
  avatarFrameUrl: string;
  content: string;
  images: string[];
  time: string;
  likes: number;
  liked: boolean;
  canDelete: boolean;
  isOfficial: boolean;
  /** The comment that a reply hangs on; 0 for a comment. */
  parentId: number;
  /** Whom a reply answers, where that isn't the comment itself. */
  replyTo: string;
  /** With the comment come the first few: its first page takes their place. */
  replies: PagedList<UserComment>;
}

export function readComment(record: FieldsOf<WordComment>): UserComment {
  const images = record.images;
  return {
    id: positiveId(record.id),
    userId: positiveId(record.user_id),
    nickname: wordIn(record, 'nickname'),
    avatar: mediaUrl(wordIn(record, 'avatar')),
    avatarFrameUrl: mediaUrl(wordIn(record, 'avatar_frame_url')),
    content: textIn(record, 'content'),
    images: Array.isArray(images) ? images.map((image) => mediaUrl(String(image))) : [],
    time: relativeTime(unixSeconds(record.createtime)),
    likes: Number(record.like_count) || 0,
    liked: Boolean(record.is_liked),
    canDelete: mayDelete(record),
    isOfficial: Boolean(record.is_official),
    parentId: positiveId(record.parent_id),
    replyTo: wordIn(record, 'reply_to_nickname'),
    replies: pagedList(recordsOf(record.replies).map(readComment), Number(record.reply_count) || 0),
  };
}

/** The server's word that this learner may delete the comment: 1, also as a text. */
const mayDelete = (record: FieldsOf<WordComment>): boolean => Number(record.can_delete) === 1;
