import type { Db } from '../database/database';

/**
 * Everything that can show an uploaded file, one line for each kind of owner: the rows of `@user` that hold `@path`. Learners use only their
 * own uploads, so no other rows can.
 */
const uses = [
  'user WHERE id = @user AND avatar = @path',
  'taken_away WHERE user_id = @user AND value = @path',
  'word_comment WHERE user_id = @user AND instr(images, @path)',
  'note WHERE user_id = @user AND instr(images, @path)',
  'qa_question WHERE user_id = @user AND instr(images, @path)',
  'pronunciation WHERE user_id = @user AND audio_path = @path',
  'shop_review WHERE user_id = @user AND instr(images, @path)',
  'support_message WHERE user_id = @user AND instr(images, @path)',
  'workbook WHERE user_id = @user AND cover = @path',
];

export const isInUse = (db: Db, user: number, path: string): boolean =>
  uses.some((rows) => db.prepare(`SELECT 1 FROM ${rows} LIMIT 1`).get({ user, path }) !== undefined);
