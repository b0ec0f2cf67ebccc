import { platform } from '../../../platform/current';
import { captureRequestIdentity, isSameRequestIdentity, type RequestIdentity } from '../login/identity';
import type { NotificationMessage } from './notificationMessage';

export type OpenedMessage = Pick<NotificationMessage, 'category' | 'bizType' | 'title' | 'date' | 'content'>;

interface NotificationDetailHandover {
  key: string;
  owner: RequestIdentity;
  createdAt: number;
  message: OpenedMessage;
}

const VALID_MS = 30_000;

/** A message travels to its page in memory: in an address, it would stand in the browser's history and in diagnostics. */
let notificationDetailSlot: NotificationDetailHandover | null = null;
let handoverSequence = 0;

const currentHandoverOwner = (): RequestIdentity => captureRequestIdentity(platform.storage);

/** Takes the place of the one before. Answers with the key that the page needs. */
export function storeNotificationHandover({ category, bizType, title, date, content }: OpenedMessage): string {
  const createdAt = Date.now();
  const key = `${createdAt.toString(36)}_${++handoverSequence}`;
  const message = { category, bizType, title, date, content };
  notificationDetailSlot = { key, owner: currentHandoverOwner(), createdAt, message };
  return key;
}

export function dropNotificationHandover(key: string): void {
  if (notificationDetailSlot?.key === key) notificationDetailSlot = null;
}

/** Once, soon, and only to the login that opened it. */
export function takeNotificationHandover(key: string): OpenedMessage | null {
  if (notificationDetailSlot?.key !== key) return null;
  const { owner, createdAt, message } = notificationDetailSlot;
  notificationDetailSlot = null;
  const isOwner = owner.account !== '' && owner.token !== '' && isSameRequestIdentity(owner, platform.storage);
  return isOwner && Date.now() - createdAt <= VALID_MS ? message : null;
}
