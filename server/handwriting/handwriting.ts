import type { HandwriteRecognition } from '../../contract/vocabulary/training';
import type { Db } from '../database/database';
import type { Dictionary } from '../dictionary/dictionary';
import { codedRefusal, Refusal } from '../http/refusal';
import type { Attachment, Uploads } from '../uploads/uploads';
import { inWorkroom } from '../workroom/workroom';
import type { Verdict } from './reading';
import { INVALID_PICTURE } from './readWriting';

/** The pad of the app is half as large. */
const LONGEST_SIDE_PX = 1000;

/** Judges drawn readings. It changes no word's state: the batch at the end of the round does. */
export class Handwriting {
  constructor(
    private readonly db: Db,
    private readonly dictionary: Dictionary,
    private readonly uploads: Uploads,
  ) {}

  async judge(
    userId: number,
    drawing: { entry_id: number; attachment_id: number; session_id: number },
  ): Promise<HandwriteRecognition> {
    const picture = this.uploads.own(userId, drawing.attachment_id);
    if (!picture) throw new Refusal(INVALID_PICTURE);
    try {
      const reading = this.dictionary.entry(drawing.entry_id)?.pos_list[0]?.kana;
      if (!reading) throw codedRefusal('entry_not_found');
      const { isRight, text } = await this.#read(userId, picture, reading);
      return {
        session_id: this.#session(userId, drawing.session_id),
        correct: isRight ? 1 : 0,
        ocr_text: isRight ? reading : text,
      };
    } finally {
      await this.uploads.discard(userId, picture.id);
    }
  }

  async #read(userId: number, picture: Attachment, expected: string): Promise<Verdict> {
    const fits = picture.path.endsWith('.png') && Math.max(picture.width, picture.height) <= LONGEST_SIDE_PX;
    if (!fits) throw new Refusal(INVALID_PICTURE);
    return inWorkroom(userId, 'readWriting', this.uploads.placeOf(picture), expected);
  }

  #session(userId: number, sessionId: number): number {
    const { db } = this;
    if (db.prepare('SELECT 1 FROM handwriting_session WHERE id = ? AND user_id = ?').get(sessionId, userId))
      return sessionId;
    return Number(db.prepare('INSERT INTO handwriting_session (user_id) VALUES (?)').run(userId).lastInsertRowid);
  }
}
