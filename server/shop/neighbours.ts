/*
 * Bundles the database, the clock and services from other folders into one typed object, so that
 * code needing several of them can take a single argument. The imports are types only and load
 * nothing at run time.
 */
import type { AccountDeletions } from '../accounts/deletions';
import type { Clock } from '../clock';
import type { Db } from '../database/database';
import type { Frames } from '../frames/frames';
import type { Receipts } from '../http/receipts';
import type { Notifications } from '../messages/notifications';
import type { Points } from '../points/points';
import type { Uploads } from '../uploads/uploads';

/** What the mall uses of the rest of the house. */
export interface Neighbours {
  db: Db;
  clock: Clock;
  accountDeletions: AccountDeletions;
  frames: Frames;
  notifications: Notifications;
  points: Points;
  receipts: Receipts;
  uploads: Uploads;
}
