import type { ExamFamily, ExamType } from '../../../contract/exam/examTypes';
import type { SectionCode } from '../../../contract/exam/sections';
import type { Db } from '../../database/database';
import { Refusal } from '../../http/refusal';
import type { PaperBank } from '../bank/paperBank';
import { problemNumberOf, type Question } from '../bank/question';
import { fillListeningDrill } from './fillListeningDrill';

const DRILL_QUESTIONS = 10;

/** Questions that a drill takes together or not at all. */
type Unit = Question[];

/** Chooses from units that stand in the order in which they are due. */
type Choice = (units: Unit[]) => Unit[];

const titleOf = (unit: Unit): string => unit[0]!.set.title;

const problemOf = (unit: Unit): number => problemNumberOf(unit[0]!);

const byProblem = (units: Unit[]): Unit[] => units.sort((one, other) => problemOf(one) - problemOf(other));

const first =
  (count: number): Choice =>
  (units) =>
    units.slice(0, count);

const essayPair: Choice = (units) =>
  ['小作文', '大作文'].map((kind) => {
    const essay = units.find((unit) => titleOf(unit).includes(kind));
    if (!essay) throw new Refusal('special_essay_pair_unavailable');
    return essay;
  });

const kaoyanEssay: Choice = ([essay]) => {
  if (!essay) throw new Refusal('special_kaoyan_writing_unavailable');
  return [essay];
};

/** Of a small bank it leaves one unit out, with which the next drill begins: two in a row differ. */
const aboutTen: Choice = (units) => {
  const taken = units.slice(0, 1);
  for (const unit of units.slice(1, -1)) if (taken.flat().length < DRILL_QUESTIONS) taken.push(unit);
  return byProblem(taken);
};

const eightMinutesOfSound: Choice = (units) => {
  const lengthOf = (unit: Unit): number => unit[0]!.set.recording?.duration_ms ?? 0;
  const taken = fillListeningDrill(units.filter(lengthOf), lengthOf);
  if (!taken) throw new Refusal(units.length > 0 ? 'special_listening_duration_unavailable' : 'section_not_found');
  return byProblem(taken);
};

/** These drills are as large as a part of their exam, and take whole sets. */
const wholeSetDrills: Partial<Record<ExamFamily, Partial<Record<SectionCode, Choice>>>> = {
  gaokao: { cloze: first(1), reading: first(2), translation: first(1), writing: essayPair },
  kaoyan: { cloze: first(1), reading: first(2), translation: first(1), writing: kaoyanEssay },
};

function groupsOf<Member>(members: Member[], keyOf: (member: Member) => string | number): Member[][] {
  const groups = new Map<string | number, Member[]>();
  for (const member of members) groups.set(keyOf(member), [...(groups.get(keyOf(member)) ?? []), member]);
  return [...groups.values()];
}

/**
 * Draws the questions of a drill from all papers of a type: first those that a learner has marked in the error book, then those never
 * drawn, then those drawn longest ago.
 */
export class Drills {
  constructor(
    private readonly db: Db,
    private readonly bank: PaperBank,
  ) {}

  /** With a `paperId`, from that paper alone. */
  draw(userId: number, type: ExamType, code: SectionCode, paperId = 0): Question[] {
    const wholeSets = wholeSetDrills[type.family]?.[code];
    const questions = this.bank
      .all()
      .filter(({ head }) => head.exam_type_id === type.id && (!paperId || head.id === paperId))
      .flatMap((paper) => paper.questions.filter(({ section }) => section.code === code));
    // A figure verifies in its own paper only.
    const units = groupsOf(questions, ({ set, item }) => (wholeSets || set.shared ? set.id : item.id)).filter((unit) =>
      unit.every(({ item }) => item.figures.length === 0),
    );
    const choose = code === 'listening' ? eightMinutesOfSound : (wholeSets ?? aboutTen);
    const drawn = choose(this.#inTurn(userId, units)).flat();
    if (drawn.length === 0) throw new Refusal('section_not_found');
    return drawn;
  }

  /** Among units that are equally due, the kinds of problem take turns, so that a drill mixes them. */
  #inTurn(userId: number, units: Unit[]): Unit[] {
    const draws = this.db.prepare<[number], [number, number]>(
      'SELECT item_id, session_id FROM exam_draw WHERE user_id = ?',
    );
    const lastDrawn = new Map(draws.raw().all(userId));
    const marks = this.db.prepare<[number], number>(
      'SELECT item_id FROM wrong_question WHERE user_id = ? AND reinforced',
    );
    const reinforced = new Set(marks.pluck().all(userId));
    const shuffled = units
      .map((unit) => ({
        unit,
        lot: Math.random(),
        drawn: unit.some(({ item }) => reinforced.has(item.id))
          ? -1
          : Math.max(...unit.map(({ item }) => lastDrawn.get(item.id) ?? 0)),
      }))
      .sort((one, other) => one.lot - other.lot);
    return groupsOf(shuffled, ({ unit, drawn }) => `${drawn} ${problemOf(unit)}`)
      .flatMap((equals) => equals.map((candidate, turn) => ({ ...candidate, turn })))
      .sort((one, other) => one.drawn - other.drawn || one.turn - other.turn)
      .map(({ unit }) => unit);
  }

  remember(userId: number, sessionId: number, questions: Question[]): void {
    const note = this.db.prepare('INSERT OR REPLACE INTO exam_draw (user_id, item_id, session_id) VALUES (?, ?, ?)');
    for (const { item } of questions) note.run(userId, item.id, sessionId);
  }
}
