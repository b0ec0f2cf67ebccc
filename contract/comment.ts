type Flag = 0 | 1;

/** A comment on a dictionary entry, or a reply to one. */
export interface WordComment {
  id: number;
  user_id: number;
  nickname: string;
  avatar: string;
  avatar_frame_url: string;
  content: string;
  /** Addresses below the origin. */
  images: string[];
  /** Unix seconds. */
  createtime: number;
  like_count: number;
  is_liked: Flag;
  /** 1 for the one who wrote it. */
  can_delete: Flag;
  /** The comment that a reply belongs to; 0 for a comment. */
  parent_id: number;
  reply_count: number;
  /** The first three, oldest first; `/comment/replies` has all. */
  replies: WordComment[];
  is_official: Flag;
  /** Whom a reply answers; empty for the comment itself. */
  reply_to_nickname: string;
}

export interface CommentPage {
  list: WordComment[];
  total: number;
}

export interface NewComment {
  comment: WordComment;
}

export interface LikeAnswer {
  liked: boolean;
  like_count: number;
}
