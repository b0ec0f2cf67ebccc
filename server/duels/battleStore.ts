/*
 * Keeps each duel as one row of pk_battle and one row of pk_player for each learner in it, with
 * lists and results stored as JSON text. A new battle is added as running; find puts its rows
 * together into one object, which callers change in place and hand back to save. The mode, the
 * questions and the trainer's answers are written once, when the battle is added.
 */
import type { BattleStatus, MatchMode, PkBattleResult } from '../../contract/duel';
import type { Db } from '../database/database';
import { keepNewest } from '../database/leftovers';
import type { MeaningChoice } from '../questions/meaningChoices';
import type { Answer } from './rules';

export interface Player {
  userId: number;
  isLeft: boolean;
  /**
   * One for each question dealt with, in order, so the length is also the index of the next
   * question.
   */
  answers: Answer[];
  /** When the next question was served; null until it is. */
  servedMs: number | null;
  /**
   * Starts as the moment the battle is made; a player's silence is measured from it.
   */
  calledMs: number;
  result: PkBattleResult | null;
}

export interface Battle {
  id: number;
  mode: MatchMode;
  status: BattleStatus;
  questions: MeaningChoice[];
  trainer: Answer[] | null;
  /** One against the trainer, and where the other's account is gone. */
  players: Player[];
}

type Stored<Record, Json extends keyof Record> = Omit<Record, Json> & { [Name in Json]: string | null };

/**
 * A NULL column is read as the text 'null' and so becomes null. The type is asserted, not checked.
 */
const parse = <Value>(json: string | null): Value => JSON.parse(json ?? 'null') as Value;

/** Reads and writes whole battles; the rules are elsewhere. */
export class BattleStore {
  constructor(private readonly db: Db) {}

  add({ mode, questions, trainer }: Pick<Battle, 'mode' | 'questions' | 'trainer'>, userIds: number[], now: number) {
    const { lastInsertRowid: id } = this.db
      .prepare(`INSERT INTO pk_battle (match_mode, status, questions, trainer) VALUES (?, 'running', ?, ?)`)
      .run(mode, JSON.stringify(questions), trainer && JSON.stringify(trainer));
    const seat = this.db.prepare('INSERT INTO pk_player (battle_id, user_id, is_left, called_ms) VALUES (?, ?, ?, ?)');
    // The first id takes the left seat.
    for (const [at, userId] of userIds.entries()) {
      seat.run(id, userId, Number(at === 0), now);
      keepNewest(this.db, 'pk_player', userId);
    }
    return Number(id);
  }

  find(id: number): Battle | undefined {
    const row = this.db
      .prepare<[number], Stored<Omit<Battle, 'players'>, 'questions' | 'trainer'>>(
        'SELECT id, match_mode AS mode, status, questions, trainer FROM pk_battle WHERE id = ?',
      )
      .get(id);
    if (!row) return undefined;
    const players = this.db
      .prepare<[number], Stored<Player, 'answers' | 'result'>>(
        `SELECT user_id AS userId, is_left AS isLeft, answers, served_ms AS servedMs, called_ms AS calledMs, result
         FROM pk_player WHERE battle_id = ?`,
      )
      .all(id)
      .map((one): Player => ({
        ...one,
        isLeft: Boolean(one.isLeft),
        answers: parse(one.answers),
        result: parse(one.result),
      }));
    return { ...row, questions: parse(row.questions), trainer: parse(row.trainer), players };
  }

  runningOf(userId: number): number[] {
    return this.db
      .prepare<[number], number>(
        `SELECT b.id FROM pk_player p JOIN pk_battle b ON b.id = p.battle_id
         WHERE p.user_id = ? AND (p.result IS NULL) = 1 AND b.status = 'running'`,
      )
      .pluck()
      .all(userId);
  }

  save({ id, status, players }: Battle): void {
    // A battle is running from its first row on, so the status is written only once it has
    // changed.
    if (status !== 'running') this.db.prepare('UPDATE pk_battle SET status = ? WHERE id = ?').run(status, id);
    const put = this.db.prepare(
      'UPDATE pk_player SET answers = ?, served_ms = ?, called_ms = ?, result = ? WHERE battle_id = ? AND user_id = ?',
    );
    for (const { userId, answers, servedMs, calledMs, result } of players) {
      // A missing result stays SQL NULL and does not become the text 'null', because runningOf
      // looks for NULL.
      put.run(JSON.stringify(answers), servedMs, calledMs, result && JSON.stringify(result), id, userId);
    }
  }
}
