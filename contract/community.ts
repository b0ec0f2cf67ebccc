type Flag = 0 | 1;

/** In characters, of which an emoji is one. */
export const postLimits = { title: 50, note: 2000, question: 500, reply: 1000 } as const;
export const SHORTEST_QUESTION_TITLE = 5;
export const MAX_POST_PICTURES = 3;

export const noteTags = ['单词', '语法', '例句', '听力', '阅读', '写作'] as const;

export interface Author {
  nickname: string;
  avatar: string;
  avatar_frame_url: string;
}

interface NoteText {
  id: number;
  title: string;
  content: string;
  content_preview: string;
  tags: string[];
  media_urls: string[];
  /** Unix seconds, as all times here. */
  createtime: number;
}

export interface NoteRecord extends NoteText {
  is_public: Flag;
  /** 0 while nobody else can see the note. */
  community_note_id: number;
}

export interface CommunityNoteRecord extends NoteText {
  author: Author;
  stats: { like_count: number; favorite_count: number; comment_count: number };
  me: { liked: Flag; favorited: Flag };
}

/** A question or an answer that was just sent. */
export interface SentPost {
  id: number;
  audit_status: 'approved';
}

/** After a tap on a heart. */
export interface LikeMark {
  liked: Flag;
  like_count: number;
}

/** After a tap on a star. */
export interface FavoriteMark {
  favorited: Flag;
}

export interface NoteComment {
  id: number;
  content: string;
  createtime: number;
  can_delete: Flag;
  author: Author;
}

export interface QaTag {
  id: number;
  name: string;
}

export interface QaQuestion {
  id: number;
  title: string;
  content: string;
  content_preview: string;
  tag_id: number;
  tag_name: string;
  /** 0 while the question is open. */
  best_answer_id: number;
  createtime: number;
  answer_count: number;
  view_count: number;
  like_count: number;
  author: Author;
}

export interface QaAnswer {
  id: number;
  content: string;
  createtime: number;
  like_count: number;
  liked: Flag;
  is_best_answer: Flag;
  author: Author;
}

export interface QaQuestionDetail extends QaQuestion {
  images: string[];
  my_liked: Flag;
  my_favorited: Flag;
  answers: QaAnswer[];
}
