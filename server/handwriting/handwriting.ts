import { readFile } from 'node:fs/promises';
import type { HandwriteRecognition } from '../../contract/vocabulary/training';
import type { Db } from '../database/database';
import type { Dictionary } from '../dictionary/dictionary';
import { codedRefusal, Refusal } from '../http/refusal';
import type { Attachment, Uploads } from '../uploads/uploads';
import { inkOfPng } from './picture';
import { readWord, type Verdict } from './reading';
import { shippedShapes } from './shapes';

/** The pad of the app is half as large. */
const LONGEST_SIDE_PX = 1000;

const INVALID_PICTURE = '手写图片无效，请重写后重试';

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
      const { isRight, text } = await this.#read(picture, reading);
      return {
        session_id: this.#session(userId, drawing.session_id),
        correct: isRight ? 1 : 0,
        ocr_text: isRight ? reading : text,
      };
    } finally {
      await this.uploads.discard(userId, picture.id);
    }
  }

  async #read(picture: Attachment, expected: string): Promise<Verdict> {
    const fits = picture.path.endsWith('.png') && Math.max(picture.width, picture.height) <= LONGEST_SIDE_PX;
    // The file is gone when the same picture is being judged twice at once.
    const ink = fits && (await readFile(this.uploads.placeOf(picture)).then(inkOfPng, () => undefined));
    if (!ink) throw new Refusal(INVALID_PICTURE);
    const verdict = readWord(shippedShapes(), ink, expected);
    if (!verdict) throw new Refusal('没有识别到假名，请重写');
    return verdict;
  }

  #session(userId: number, sessionId: number): number {
    const { db } = this;
    if (db.prepare('SELECT 1 FROM handwriting_session WHERE id = ? AND user_id = ?').get(sessionId, userId))
      return sessionId;
    return Number(db.prepare('INSERT INTO handwriting_session (user_id) VALUES (?)').run(userId).lastInsertRowid);
  }
}
