export const notificationCategories = ['reply', 'notice'] as const;
export type NotificationCategory = (typeof notificationCategories)[number];

/** Messages that one request may delete. */
export const MAX_DELETED_MESSAGES = 100;

export interface NotificationRow {
  id: number;
  category: NotificationCategory;
  biz_type: string;
  /** Empty where the kind says it all. */
  title: string;
  content: string;
  is_read: 0 | 1;
  /** Unix seconds. */
  createtime: number;
}

export interface DeletedMessages {
  affected: number;
}

export interface UnreadCounts {
  total: number;
  by_category: Record<NotificationCategory, number>;
}

export interface ReminderSetting {
  is_enabled: 0 | 1;
  /** Such as `20:00`. */
  remind_time: string;
  /** Such as `1,2,7`; Monday is 1. */
  remind_days: string;
  rest_remind: 0 | 1;
  review_remind: 0 | 1;
}

export interface NotificationSetting {
  allow_notification: 0 | 1;
  official_reply: 0 | 1;
  official_notice: 0 | 1;
  dnd_enabled: 0 | 1;
  /** A start later than the end runs across midnight. */
  dnd_start: string;
  dnd_end: string;
}

export interface GameNotifySetting {
  pk_notify: 0 | 1;
  team_notify: 0 | 1;
}
