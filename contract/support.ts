export interface SupportQuestion {
  id: number;
  title: string;
}

export interface SupportConfig {
  welcome: string;
  questions: SupportQuestion[];
}

/** One message of the learner with everything that answered it. Times are Unix seconds. */
export interface SupportMessage {
  id: number;
  request_id: string;
  content: string;
  /** Addresses of the pictures sent with it. */
  images: string[];
  createtime: number;
  status: 'pending' | 'replied';
  /** The automatic answer; `auto_reply` says the same. */
  reply: string;
  auto_reply: string;
  replies: { content: string; time: number }[];
}

export interface SupportHistory {
  /** Newest first. */
  list: SupportMessage[];
  total: number;
  /** Notification up to which the replies in `list` may be marked read; 0 for none. */
  read_cursor: number;
}

export interface SupportReadAnswer extends SupportUnread {
  /** Messages that are read only now. */
  affected: number;
}

export interface SupportUnread {
  unread_count: number;
  latest_reply_time: number;
  latest_notification_id: number;
}
