import { DAY_SECONDS } from '../../../contract/businessDate';
import { noteTags } from '../../../contract/community';
import { seconds } from '../../../server/clock';
import { qaTags } from '../../../server/community/files';
import { type Db, inTransaction } from '../../../server/database/database';
import type { House } from '../../../server/house';

/** What each learner has left after a year in the tables that all share. Of duels, only those of the last weeks are kept. */
const OF_EACH = { searches: 240, notes: 20, questions: 2, comments: 5, duels: 3 };

const YEAR_SECONDS = 365 * DAY_SECONDS;

/** SQL for a number below `end` that looks like chance, and is the same in every run. `what` tells the numbers of one row apart. */
const lot = (end: number, what = 0): string =>
  `(no * ${2_654_435_761 + what * 97_531_246} % 4294967296 / 1024 % ${end})`;

/** The same, with the lower numbers far more often, as a few words are looked up by many. */
const popular = (end: number): string => `CAST(pow(${lot(10_000)} / 10000.0, 3) * ${end} AS INTEGER)`;

/** Fills them for learners whose ids follow one another, a table at a time: through the stores it would take hours. */
export function addYear({ db, battles, clock }: House, firstId: number, learners: number): void {
  /** Adds so many rows a learner, each column by SQL on the row's `no`. */
  const add = (table: string, ofEach: number, columns: Record<string, number | string>): void => {
    const count = learners * ofEach;
    const time = `${seconds(clock) - YEAR_SECONDS} + no * ${YEAR_SECONDS} / ${count}`;
    const values = Object.values(columns).map((value) => (value === 'time' ? time : value));
    db.prepare(
      `WITH RECURSIVE counted (no) AS (SELECT 0 UNION ALL SELECT no + 1 FROM counted WHERE no < ${count - 1})
       INSERT OR IGNORE INTO ${table} (${Object.keys(columns).join()}) SELECT ${values.join()} FROM counted`,
    ).run();
  };
  const lastId = (table: string): number => db.prepare<[], number>(`SELECT MAX(id) FROM ${table}`).pluck().get()!;
  const oneOf = (table: string, ofEach: number): string => `${lastId(table)} - ${popular(learners * ofEach)}`;
  const user_id = `${firstId} + ${lot(learners, 1)}`;
  const createtime = 'time';

  inTransaction(db, () => {
    const sentence = sentencesOf(db);
    const entry_id = `1 + ${popular(lastId('dictionary_entry'))}`;
    const query_type = `'jp'`;
    add('search_history', OF_EACH.searches, { user_id, entry_id, query: `''`, query_type, createtime });

    const images = `'[]'`;
    const content = [2, 3, 4].map(sentence).join(' || char(10) || ');
    const post = { user_id, title: `substr(${sentence(2)}, 1, 12)`, content, images, createtime };
    const tags = `json_array(json_extract('${JSON.stringify(noteTags)}', '$[' || ${lot(noteTags.length, 5)} || ']'))`;
    add('note', OF_EACH.notes, { ...post, tags, is_public: lot(2, 6) });
    const note = { target_id: oneOf('note', OF_EACH.notes), user_id };
    for (const mark of ['note_like', 'note_favorite']) add(mark, OF_EACH.notes, note);

    add('qa_question', OF_EACH.questions, { ...post, tag_id: `1 + ${lot(qaTags.length, 5)}` });
    const question_id = oneOf('qa_question', OF_EACH.questions);
    add('qa_answer', OF_EACH.questions * 3, { question_id, user_id, content, createtime });
    for (const mark of ['qa_view', 'qa_question_like', 'qa_favorite'])
      add(mark, OF_EACH.questions * 5, { target_id: question_id, user_id });

    add('word_comment', OF_EACH.comments, { entry_id, user_id, content, images, createtime });
    add('word_comment_like', OF_EACH.comments, { target_id: oneOf('word_comment', OF_EACH.comments), user_id });

    const duel = battles.begin('ranked', [firstId]);
    const [questions, trainer] = ['questions', 'trainer'].map(
      (name) => `(SELECT ${name} FROM pk_battle WHERE id = ${duel})`,
    );
    add('pk_battle', OF_EACH.duels, {
      match_mode: `'ranked'`,
      status: `'done'`,
      questions: questions!,
      trainer: trainer!,
    });
    const seat = { battle_id: `${duel + 1} + no`, user_id, is_left: 1 };
    add('pk_player', OF_EACH.duels, { ...seat, called_ms: clock.now(), result: `'{}'` });

    // Most who want a reminder leave its time as it is.
    add('message_setting', 1, { user_id: `${firstId} + no`, is_enabled: 'no % 5 < 2' });
  });
}

/** Answers SQL for one of the examples of the dictionary, in both languages. */
function sentencesOf(db: Db): (what: number) => string {
  db.exec(`CREATE TEMP TABLE sentence AS SELECT (value ->> 'jp_text') || (value ->> 'zh_text') AS text
    FROM dictionary_entry, json_tree(record, '$.pos_list') WHERE type = 'object' AND value ->> 'jp_text' IS NOT NULL`);
  const count = db.prepare<[], number>('SELECT COUNT(*) FROM sentence').pluck().get()!;
  return (what) => `(SELECT text FROM sentence WHERE rowid = 1 + ${lot(count, what)})`;
}
