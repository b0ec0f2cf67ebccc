/*
 * Stores the compiled papers in the database and answers lookups from a copy in memory. `replace`
 * writes the whole offer and drops that copy; the next lookup builds it anew from the stored
 * records. All lookups therefore go through `#read`.
 */
import type { CompiledPaper, PaperHead } from '../../../contract/exam/paper';
import { type Db, inTransaction } from '../../database/database';
import { Refusal } from '../../http/refusal';
import { sha256 } from '../../sha256';
import { OptionLists } from './optionLists';
import { type Question, questionsOf } from './question';

export interface Paper {
  head: PaperHead;
  questions: Question[];
}

interface Shelf {
  papers: ReadonlyMap<number, Paper>;
  questions: ReadonlyMap<number, Question>;
}

/** The papers that are offered now. They are few and read on every call, so they are read from memory. */
export class PaperBank {
  readonly optionLists: OptionLists;
  #shelf: Shelf | undefined;

  constructor(private readonly db: Db) {
    this.optionLists = new OptionLists(db);
  }

  /** A paper that is not among these is withdrawn. */
  replace(papers: CompiledPaper[]): void {
    // The `WHERE` on the digest leaves an unchanged paper untouched, so its `run` reports 0
    // changes.
    const put = this.db.prepare(
      `INSERT INTO exam_paper (id, digest, record) VALUES (?, ?, ?)
       ON CONFLICT (id) DO UPDATE SET digest = excluded.digest, record = excluded.record WHERE digest <> excluded.digest`,
    );
    inTransaction(this.db, () => {
      const ids = JSON.stringify(papers.map(({ id }) => id));
      // An empty `papers` gives the list `[]`, and then every paper is withdrawn.
      this.db.prepare('DELETE FROM exam_paper WHERE id NOT IN (SELECT value FROM json_each(?))').run(ids);
      for (const paper of papers) {
        const record = JSON.stringify(paper);
        // An unchanged record has the same options as before, so its lists need no second note.
        if (put.run(paper.id, sha256(record), record).changes === 0) continue;
        for (const { items } of paper.sections.flatMap(({ sets }) => sets))
          items.forEach((item) => this.optionLists.note(item));
      }
    });
    // The next read must not see the old papers, so the copy goes as soon as the transaction has
    // returned.
    this.#shelf = undefined;
  }

  all(): Paper[] {
    return [...this.#read().papers.values()];
  }

  find(paperId: number): Paper | undefined {
    return this.#read().papers.get(paperId);
  }

  require(paperId: number): Paper {
    const paper = this.find(paperId);
    if (!paper) throw new Refusal('试卷不存在或已下架');
    return paper;
  }

  question(itemId: number): Question | undefined {
    return this.#read().questions.get(itemId);
  }

  #read(): Shelf {
    if (this.#shelf) return this.#shelf;
    const records = this.db.prepare<[], string>('SELECT record FROM exam_paper ORDER BY id').pluck().all();
    const papers = records.map((record): Paper => {
      // A paper needs at least one question, because its head is taken from the first.
      const questions = questionsOf(JSON.parse(record) as CompiledPaper);
      return { head: questions[0]!.paper, questions };
    });
    return (this.#shelf = {
      papers: new Map(papers.map((paper) => [paper.head.id, paper])),
      questions: new Map(papers.flatMap(({ questions }) => questions.map((question) => [question.item.id, question]))),
    });
  }
}
