import type { Clock } from '../clock';
import type { Db } from '../database/database';
import { KeptQuestions } from './bank/keptQuestions';
import { PaperBank } from './bank/paperBank';
import { QuestionFavorites } from './questionFavorites';
import { Drills } from './sessions/drills';
import { ExamSessions } from './sessions/sessions';
import { SessionStore } from './sessions/sessionStore';
import { SessionViews } from './sessions/sessionViews';

export type Exams = ReturnType<typeof openExams>;

/** The stores of exam practice, put together. */
export function openExams(db: Db, clock: Clock) {
  const bank = new PaperBank(db);
  const kept = new KeptQuestions(db);
  const store = new SessionStore(db, bank, kept);
  const sessions = new ExamSessions(db, clock, bank, store, new Drills(db, bank));
  const favorites = new QuestionFavorites(db, clock, store, kept);
  return { bank, store, sessions, favorites, views: new SessionViews(clock, bank, store, favorites) };
}
