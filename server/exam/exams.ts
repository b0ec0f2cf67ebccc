/*
 * Builds the objects of exam practice on one database and connects them. The bank, the kept
 * questions and the session store come first, because sessions, favourites and lists are
 * constructed with these same instances. Answers and endings then flow out of the sessions through
 * the callbacks registered here, into the error book and the sums by day.
 */
import type { Clock } from '../clock';
import type { Db } from '../database/database';
import type { StudyEvents } from '../study/studyEvents';
import { KeptQuestions } from './bank/keptQuestions';
import { PaperBank } from './bank/paperBank';
import { ErrorBook } from './errorBook/errorBook';
import { ErrorList } from './errorBook/errorList';
import { QuestionFavorites } from './questionFavorites';
import { AnswerDays } from './results/answerDays';
import { FavoriteList } from './results/favoriteList';
import { History } from './results/history';
import { PaperLists } from './results/paperLists';
import { PracticeFigures } from './results/practiceFigures';
import { Scores } from './results/scores';
import { Drills } from './sessions/drills';
import { ExamSessions } from './sessions/sessions';
import { SessionStore } from './sessions/sessionStore';
import { SessionViews } from './sessions/sessionViews';

/**
 * Follows the returned object, so what is added there is typed for the routes without a second
 * declaration.
 */
export type Exams = ReturnType<typeof openExams>;

/** The stores of exam practice, put together. */
export function openExams(db: Db, clock: Clock, studyEvents: StudyEvents) {
  const bank = new PaperBank(db);
  const kept = new KeptQuestions(db);
  const store = new SessionStore(db, bank, kept);
  const sessions = new ExamSessions(db, clock, bank, store, new Drills(db, bank));
  const favorites = new QuestionFavorites(db, clock, store, kept);
  const errorBook = new ErrorBook(db, clock);
  const answerDays = new AnswerDays(db, studyEvents);
  // The callbacks are registered before the sessions are returned, so no caller can answer or end
  // one while the error book and the day sums are not yet listening.
  sessions.onEnded((ending) => errorBook.add(ending));
  sessions.onAnswered((answering) => answerDays.take(answering));
  sessions.onEnded((ending) => answerDays.close(ending));
  return {
    bank,
    store,
    sessions,
    favorites,
    errorBook,
    figures: new PracticeFigures(db, clock, errorBook),
    views: new SessionViews(clock, bank, store, favorites),
    papers: new PaperLists(db, bank, store),
    scores: new Scores(store, favorites, errorBook),
    history: new History(db, store),
    favoriteList: new FavoriteList(db, kept),
    errorList: new ErrorList(db, clock, kept),
  };
}
