import { examTypes } from '../../../contract/exam/examTypes';
import type { Db } from '../../database/database';
import { sha256 } from '../../sha256';
import { type Question } from './question';

/** Stems are set with blanks between the words where beginners read them; nobody types those into a search. */
export const withoutBlanks = (text: string): string => text.replace(/\s/g, '');

/** Narrows a query to the kept questions `q` of one family; `:typeIds` is `typeIdsOf(family)`, with an empty one for all. */
export const ofFamily = 'q.exam_type_id IN (SELECT value FROM json_each(:typeIds))';
export const typeIdsOf = (family: string): string =>
  JSON.stringify(examTypes.filter((type) => !family || type.family === family).map(({ id }) => id));

/** Questions as they once were, for results, errors and favourites, whatever has happened to their paper since. */
export class KeptQuestions {
  /** By digest: an id that a failed transaction had taken is given again. */
  readonly #read = new Map<string, Question>();
  readonly #idOf;
  readonly #digestOf;
  readonly #recordOf;
  readonly #insert;

  constructor(db: Db) {
    this.#idOf = db.prepare<[string], number>('SELECT id FROM exam_question WHERE digest = ?').pluck();
    this.#digestOf = db.prepare<[number], string>('SELECT digest FROM exam_question WHERE id = ?').pluck();
    this.#recordOf = db.prepare<[number], string>('SELECT record FROM exam_question WHERE id = ?').pluck();
    this.#insert = db.prepare(
      `INSERT INTO exam_question (digest, paper_id, exam_type_id, year, source_type, section_code, stem, record)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
    );
  }

  keep(question: Question): number {
    const { paper, section, item } = question;
    const digest = sha256(JSON.stringify([paper, question.no, question.digest]));
    const columns = [paper.id, paper.exam_type_id, paper.year, paper.source_type, section.code];
    return (
      this.#idOf.get(digest) ??
      Number(
        this.#insert.run(digest, ...columns, withoutBlanks(item.stem.text), JSON.stringify(question)).lastInsertRowid,
      )
    );
  }

  get(id: number): Question {
    const digest = this.#digestOf.get(id)!;
    if (!this.#read.has(digest)) this.#read.set(digest, JSON.parse(this.#recordOf.get(id)!) as Question);
    return this.#read.get(digest)!;
  }
}
