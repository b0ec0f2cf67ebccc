/*
 * Keeps the message settings of a learner in one row, read and saved by group. Saving goes through
 * reading, which also creates the row, so neither needs the learner to be set up first.
 */
import type { GameNotifySetting, NotificationSetting, ReminderSetting } from '../../contract/message';
import { inTransaction, type Db } from '../database/database';
import { Refusal } from '../http/refusal';

interface Groups {
  reminder: ReminderSetting;
  notification: NotificationSetting;
  games: GameNotifySetting;
}

/**
 * These names are the only ones put into the SQL text; values go in as parameters. The type check
 * refuses a name that the group lacks, but does not notice one left out.
 */
const columns = {
  reminder: ['is_enabled', 'remind_time', 'remind_days', 'rest_remind', 'review_remind'],
  notification: ['allow_notification', 'official_reply', 'official_notice', 'dnd_enabled', 'dnd_start', 'dnd_end'],
  games: ['pk_notify', 'team_notify'],
} as const satisfies { [Group in keyof Groups]: (keyof Groups[Group])[] };

/** When and of what a learner wants to hear. Each page reads and saves one group of it. */
export class MessageSettings {
  constructor(private readonly db: Db) {}

  of<Group extends keyof Groups>(userId: number, group: Group): Groups[Group] {
    // The first reading creates the row with the table's defaults, and later ones change nothing.
    // So the query below finds a row.
    this.db.prepare('INSERT OR IGNORE INTO message_setting (user_id) VALUES (?)').run(userId);
    return this.db
      .prepare<[number], Groups[Group]>(`SELECT ${columns[group].join()} FROM message_setting WHERE user_id = ?`)
      .get(userId)!;
  }

  /** Takes the fields that were changed; all others stay. */
  save<Group extends keyof Groups>(userId: number, group: Group, changes: Partial<Groups[Group]>): Groups[Group] {
    return inTransaction(this.db, () => {
      const assignments = columns[group].map((column) => `${column} = @${column}`);
      // Stored values come first and the changes over them, so fields not given are written back
      // as they were. The userId is last, so nothing among the changes can replace it.
      this.db
        .prepare(`UPDATE message_setting SET ${assignments.join()} WHERE user_id = @userId`)
        .run({ ...this.of(userId, group), ...changes, userId });
      // Looked at after the update, since a request may give only one end and the other comes from
      // the row. Throwing inside the transaction undoes the update.
      const quiet = this.of(userId, 'notification');
      if (quiet.dnd_start === quiet.dnd_end) throw new Refusal('dnd_time_range_invalid');
      return this.of(userId, group);
    });
  }
}
