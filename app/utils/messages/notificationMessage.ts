/*
 * Turns a message row from the server into the record the app works with, filling in a category
 * and a title where the row has none.
 */
import type { NotificationRow } from '../../../contract/message';
import { type FieldsOf, textIn } from '../records/fields';
import { longDayText } from '../time/timeText';

export interface NotificationMessage {
  id: number;
  bizType: string;
  category: string;
  categoryText: string;
  title: string;
  content: string;
  date: string;
  unread: boolean;
  /** The server knows that it is read. */
  readSynced: boolean;
  /** It is being told. */
  readPending: boolean;
}

export const SUPPORT_REPLY = 'support_reply';

const FEEDBACK_TITLE = '关于你提交的反馈，我们已回复';

const replyTitles = new Map([
  ['feedback_reply', FEEDBACK_TITLE],
  ['study_abroad_reply', '留学咨询官方回复'],
  [SUPPORT_REPLY, '客服回复了你的咨询'],
]);

export const categoryTextOf = (category?: string): string => (category === 'reply' ? '官方回复' : '官方通知');

/**
 * A row with just the `biz_type` 'support_reply' becomes a 'reply' titled '客服回复了你的咨询'. A 'reply'
 * whose type is not in `replyTitles` gets the feedback title, and a row with neither gets '官方通知'.
 */
export function normalizeMessage(row: FieldsOf<NotificationRow>): NotificationMessage {
  const bizType = textIn(row, 'biz_type');
  const category = textIn(row, 'category') || (replyTitles.has(bizType) ? 'reply' : 'notice');
  // 0, '0' and null count as unread; a missing field gives NaN and counts as read.
  const unread = Number(row.is_read) === 0;
  return {
    id: Number(row.id) || 0,
    bizType,
    category,
    categoryText: categoryTextOf(category),
    title: textIn(row, 'title') || (replyTitles.get(bizType) ?? (category === 'reply' ? FEEDBACK_TITLE : '官方通知')),
    content: textIn(row, 'content'),
    date: longDayText(Number(row.createtime)),
    unread,
    readSynced: !unread,
    readPending: false,
  };
}
