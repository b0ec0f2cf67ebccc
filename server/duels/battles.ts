/*
 * Runs a duel from the drawing of its questions to the settled results. Serving a question, taking
 * an answer and reading the result share one path: in a transaction the battle is loaded, ended if
 * its time is up, changed in place and saved if it was running when loaded. Serving and answering
 * must alternate, since an answer is taken only while a question is marked as served. When a
 * battle ends, each player's result, record and wrong words are written together.
 */
import {
  type MatchMode,
  type OptionKey,
  optionKeys,
  type PkAnswerResult,
  type PkBattleResult,
  type PkBattleState,
  type PkHome,
  type PkStanding,
} from '../../contract/duel';
import type { Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';
import { Refusal } from '../http/refusal';
import { type MeaningChoice, meaningChoices } from '../questions/meaningChoices';
import type { WordBank } from '../questions/wordBank';
import type { Workbooks } from '../workbook/workbooks';
import type { WrongWords } from '../wrongBook/wrongWords';
import { type Battle, BattleStore, type Player } from './battleStore';
import type { DuelRecords } from './duelRecords';
import { type Answer, gainsOf, hasPlayed, lead, LIMIT_MS, QUESTIONS, scoreOf, trainerAnswers } from './rules';

/** What the way there and back may take, and is not held against a player. */
const TRAVEL_MS = 1000;
/**
 * Counts only once somebody has answered everything; until then a silent player loses nothing.
 */
const FORFEIT_AFTER_MS = 20_000;
const CANCEL_AFTER_MS = 600_000;

interface Ground {
  db: Db;
  clock: Clock;
  wordBank: WordBank;
  workbooks: Workbooks;
  wrongWords: WrongWords;
  duelRecords: DuelRecords;
}

/** Duels from their first question to their end. No timer runs: what time has done to a battle is found when it is next read. */
export class Battles {
  readonly store: BattleStore;

  constructor(private readonly ground: Ground) {
    this.store = new BattleStore(ground.db);
  }

  /** One learner plays the trainer. */
  begin(mode: MatchMode, userIds: number[]): number {
    const { db, clock, wordBank, workbooks } = this.ground;
    const books = db.prepare<[], number>(`SELECT id FROM workbook WHERE key IN ('n5', 'n4')`).pluck().all();
    // A word that is in both books must not be drawn twice as often.
    const words = [...new Set(books.flatMap((id) => workbooks.words(id)))];
    const questions = meaningChoices(wordBank, Math.random, { words, book: words, count: QUESTIONS });
    if (questions.length < QUESTIONS) throw new Refusal('暂时没有可用的对战题目');
    // The trainer's answers are all fixed at the start and later revealed one by one. With two
    // learners there are none, and each is compared with the other.
    const trainer = userIds.length === 1 ? trainerAnswers(Math.random) : null;
    return this.store.add({ mode, questions, trainer }, userIds, clock.now());
  }

  /** With the battles that have ended while nobody looked. */
  home(userId: number): PkHome {
    return inTransaction(this.ground.db, () => {
      for (const id of this.store.runningOf(userId)) {
        const battle = this.store.find(id)!;
        // Looking at the home page does not count as a call to the battle, so calledMs stays as it
        // was and silence goes on. Battles that end here are in the records read below.
        this.#endIfDue(battle);
        if (battle.status !== 'running') this.store.save(battle);
      }
      return this.ground.duelRecords.home(userId);
    });
  }

  /** Serves the player's next question, whose time runs from here. */
  state(userId: number, battleId: number): PkBattleState {
    return this.#call(userId, battleId, (battle, me, now) => {
      // After three answers this is questions[3], the fourth. There is none once all are answered
      // or the battle is over, and the reply then has no question.
      const question = battle.status === 'running' ? battle.questions[me.answers.length] : undefined;
      // The first one is also read by the page before the battle, where a learner may wait as long as they like.
      if (question && (me.servedMs === null || me.answers.length === 0)) me.servedMs = now;
      const standing = standingOf(battle, me);
      return {
        battle: standing,
        ...(question && { question: shown(question) }),
        opponent: { answered: opposing(battle, me).length >= standing.current_q },
      };
    });
  }

  /** Without a choice the question is skipped. An answer names no question, so one that comes twice finds none served. */
  answer(userId: number, battleId: number, choice?: { option: OptionKey; costMs: number }): PkAnswerResult {
    return this.#call(userId, battleId, (battle, me, now) => {
      // Noted before the answer can end the battle, so that the last answer still reports its
      // gain. An answer to a battle already over changes nothing and gains 0.
      const counts = battle.status === 'running';
      if (counts) {
        if (me.servedMs === null) throw new Refusal('这道题已经作答，请等待下一题');
        const isRight = choice?.option === optionKeys[battle.questions[me.answers.length]!.rightIndex];
        // The longer of the two times counts: if the page claims 1000 ms but the question was
        // served 5000 ms ago, it is 5000 - 1000 = 4000 ms.
        me.answers.push(
          choice
            ? { verdict: isRight ? 'right' : 'wrong', ms: Math.max(choice.costMs, now - me.servedMs - TRAVEL_MS) }
            : { verdict: 'skipped', ms: LIMIT_MS },
        );
        me.servedMs = null;
        // Checked again because this may have been the last open question. Nobody is left playing
        // then, and the battle is settled within this call.
        this.#endIfDue(battle);
      }
      const gain = counts ? gainsOf(me.answers).at(-1)! : 0;
      return {
        last_answer: { is_right: gain > 0, score_gain: gain },
        battle: standingOf(battle, me),
        opponent: { answered: opposing(battle, me).length >= me.answers.length },
      };
    });
  }

  result(userId: number, battleId: number): PkBattleResult {
    const result = this.#call(userId, battleId, (_battle, me) => me.result);
    // Running and cancelled battles both end up here, as neither has a result.
    if (!result) throw new Refusal('本局对战还没有结果');
    return result;
  }

  #call<Result>(userId: number, battleId: number, act: (battle: Battle, me: Player, now: number) => Result): Result {
    return inTransaction(this.ground.db, () => {
      const battle = this.store.find(battleId);
      const me = battle?.players.find((player) => player.userId === userId);
      if (!battle || !me) throw new Refusal('对战不存在');
      const wasRunning = battle.status === 'running';
      // Must come before calledMs is renewed, or a player who returns after too long would wipe
      // out their own silence.
      this.#endIfDue(battle);
      me.calledMs = this.ground.clock.now();
      const result = act(battle, me, me.calledMs);
      // A battle that ended during this call is still saved; one that was over before is not
      // written again.
      if (wasRunning) this.store.save(battle);
      return result;
    });
  }

  #endIfDue(battle: Battle): void {
    if (battle.status !== 'running') return;
    const silence = ({ calledMs }: Player): number => this.ground.clock.now() - calledMs;
    const playing = battle.players.filter(({ answers }) => answers.length < battle.questions.length);
    // Somebody has finished, and those who have not are silent for too long. If all have finished,
    // the list is empty and the condition holds at once, as it does after a learner's last answer
    // against the trainer.
    if (playing.length < battle.players.length && playing.every((one) => silence(one) >= FORFEIT_AFTER_MS)) {
      battle.status = 'done';
      for (const player of battle.players) player.result = this.#settle(battle, player);
    } else if (battle.players.every((one) => silence(one) >= CANCEL_AFTER_MS)) {
      battle.status = 'cancelled';
    }
  }

  #settle(battle: Battle, me: Player): PkBattleResult {
    const { duelRecords, wrongWords } = this.ground;
    const theirs = opposing(battle, me);
    const ahead = lead(me.answers, theirs);
    // The pages know no draw. Equal to the millisecond, it goes to whoever searched first.
    const won = ahead === 0 ? me.isLeft : ahead > 0;
    const score = scoreOf(me.answers);
    // Questions never reached are left out: with two answers, one of them wrong, one word is
    // missed. Skipped questions count as missed.
    const missed = battle.questions.filter((_, at) => at < me.answers.length && me.answers[at]!.verdict !== 'right');
    for (const { entryId } of missed) wrongWords.add(me.userId, entryId);
    return {
      result: won ? 'win' : 'lose',
      my_score: score,
      opponent_score: scoreOf(theirs),
      wrong_words: missed.map(({ entryId, headword }) => ({ entry_id: entryId, headword })),
      ...duelRecords.add(me.userId, {
        battleId: battle.id,
        won,
        score,
        ranked: battle.mode === 'ranked',
        contested: hasPlayed(me.answers) && hasPlayed(theirs),
      }),
    };
  }
}

/** The opponent's answers so far. The trainer keeps pace with the learner. */
const opposing = ({ trainer, players }: Battle, me: Player): Answer[] =>
  trainer?.slice(0, me.answers.length) ?? players.find((other) => other !== me)?.answers ?? [];

/**
 * The question number starts at 1 and stops at the last: after ten answers of ten it is 10, not
 * 11.
 */
function standingOf(battle: Battle, me: Player): PkStanding {
  const [mine, theirs] = [scoreOf(me.answers), scoreOf(opposing(battle, me))];
  return {
    status: battle.status,
    current_q: Math.min(me.answers.length + 1, battle.questions.length),
    total_q: battle.questions.length,
    score_left: me.isLeft ? mine : theirs,
    score_right: me.isLeft ? theirs : mine,
    my_score: mine,
    opponent_score: theirs,
  };
}

/**
 * The options are keyed in the order of optionKeys, on which the check of an answer relies. The
 * index of the right one is not sent.
 */
const shown = ({ headword, kana, options }: MeaningChoice): NonNullable<PkBattleState['question']> => ({
  prompt: kana === headword ? headword : `${headword} /${kana}/`,
  options: Object.fromEntries(optionKeys.map((key, at) => [key, options[at]])) as Record<OptionKey, string>,
  limit_sec: LIMIT_MS / 1000,
});
