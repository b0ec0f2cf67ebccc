type Flag = 0 | 1;

export interface ArticleRow {
  id: number;
  title: string;
  intro: string;
  /** Level label, such as "初级". */
  tags: string;
  category: string;
  /** Address below the origin; `cover_image_full` says the same. */
  cover_image: string;
  cover_image_full: string;
  view_count: number;
  like_count: number;
  /** Unix seconds. */
  publish_time: number;
}

export interface ArticlePage {
  list: ArticleRow[];
  total: number;
  has_more: boolean;
}

export interface ArticleDetail extends ArticleRow {
  author: string;
  /** HTML. */
  content: string;
  comment_count: number;
  publish_time_text: string;
  is_liked: boolean;
  is_favorited: boolean;
}

export interface ArticleComment {
  id: number;
  user_id: number;
  nickname: string;
  avatar: string;
  content: string;
  /** Unix seconds. */
  createtime: number;
  /** 1 for the one who wrote it. */
  can_delete: Flag;
}

export interface ArticleCommentPage {
  list: ArticleComment[];
  total: number;
  has_more: boolean;
}
