/*
 * Builds the stores for learning words once, in the order of their dependencies, and gives them
 * out as one object. All of them share the same database, clock and dictionary objects where they
 * take them. Two callbacks link stores that don't hold each other: a word removed from an own book
 * cancels what was built on it, and a replaced dictionary leads to a recount and to the admission
 * of waiting words.
 */
import { businessDay, type Clock } from '../clock';
import type { Db } from '../database/database';
import type { Dictionary } from '../dictionary/dictionary';
import type { Favorites } from '../favorites/favorites';
import { Handwriting } from '../handwriting/handwriting';
import type { Receipts } from '../http/receipts';
import { WordBank } from '../questions/wordBank';
import { Reviews } from '../review/reviews';
import { Schedules } from '../review/schedules';
import type { Speech } from '../speech/speech';
import { SpeedStudy } from '../speed/speedStudy';
import type { StudyEvents } from '../study/studyEvents';
import type { StudySettings } from '../study/studySettings';
import { TrainingResults } from '../training/trainingResults';
import { Walkman } from '../training/walkman';
import type { Uploads } from '../uploads/uploads';
import { BookViews } from '../workbook/bookViews';
import { BookMaterials } from '../workbook/bookMaterials';
import { Catalogue } from '../workbook/catalogue';
import { LearnedWords } from '../workbook/learnedWords';
import { Memberships } from '../workbook/memberships';
import { OwnBooks } from '../workbook/own/ownBooks';
import { WaitingWords } from '../workbook/own/waitingWords';
import { StageChoices } from '../workbook/stageChoices';
import { Standings } from '../workbook/standings';
import { WordStates } from '../workbook/wordStates';
import { Workbooks } from '../workbook/workbooks';
import { WrongWords } from '../wrongBook/wrongWords';
import { ExerciseSessions } from './exercise/exerciseSessions';
import { Exercises } from './exercise/exercises';
import { PreparedGroups } from './exercise/preparedGroups';
import { Queues } from './exercise/queues';
import { Preparations } from './tasks/preparations';
import { TaskRecords } from './tasks/taskRecords';
import { Tasks } from './tasks/tasks';

/**
 * What has to be opened before these stores, and is handed in rather than made here.
 */
interface Ground {
  clock: Clock;
  db: Db;
  dictionary: Dictionary;
  speech: Speech;
  favorites: Favorites;
  receipts: Receipts;
  uploads: Uploads;
  studyEvents: StudyEvents;
  studySettings: StudySettings;
}

/**
 * Follows from the returned object, so a store added there appears in the type by itself.
 */
export type VocabularyStores = ReturnType<typeof openVocabularyStores>;

/** The wing of the house in which words are learned, from the books up to the reviews. */
export function openVocabularyStores(ground: Ground) {
  // The favorites are left out here and read from ground below, where just two stores take them.
  const { clock, db, dictionary, speech, receipts, uploads, studyEvents, studySettings } = ground;
  // From here on the order matters: each const can be used only after its own line, so a store
  // must stand below all those that its constructor takes.
  const workbooks = new Workbooks(db);
  const wordStates = new WordStates(db, dictionary);
  const schedules = new Schedules(db, clock);
  const learnedWords = new LearnedWords(db, clock, wordStates, studyEvents, schedules);
  const standings = new Standings(db, clock, workbooks, learnedWords, studySettings);
  const wrongWords = new WrongWords(db, clock, wordStates);
  const wordBank = new WordBank(dictionary);
  // One instance serves the tasks, the prepared groups and the exercises, so all three work with
  // the same word bank, speech and workbooks.
  const queues = new Queues(dictionary, wordBank, speech, workbooks);
  const tasks = new Tasks(db, workbooks, standings, queues);
  const bookMaterials = new BookMaterials(db);
  const taskRecords = new TaskRecords(dictionary, wordStates, bookMaterials);
  // Shared by the preparations, which keep questions and move them to a task, and the exercises.
  // It isn't returned, so callers reach prepared questions only through those two.
  const preparedGroups = new PreparedGroups(db, clock, queues);
  const exerciseSessions = new ExerciseSessions(db, clock);
  const ownBooks = new OwnBooks(db, clock, dictionary, uploads, workbooks);
  const waitingWords = new WaitingWords(db, clock, dictionary, ownBooks);
  // Registered here because the own books are given neither tasks nor exercise sessions. Both have
  // to be told: a task and a running exercise may each hold the removed word.
  ownBooks.onWordRemoved((bookId, entryId) => {
    // The day is worked out when a word is removed. Taken once at the start, it would go stale as
    // soon as the server ran past the end of a business day.
    tasks.cancelHolding(bookId, entryId, businessDay(clock));
    exerciseSessions.cancelHolding(bookId, entryId);
  });
  // Both steps run on every replacement, the recount of the workbooks before the waiting words are
  // admitted.
  dictionary.onReplaced(() => {
    workbooks.recountAll();
    waitingWords.admitKnown();
  });
  // The four stores that many others need together. They are spread into the constructors below
  // and into the result, so a name added here reaches all those places.
  const books = { workbooks, standings, wordStates, learnedWords };
  // Stores made inside this object are needed by no other store. One that another store comes to
  // need has to move up into a const.
  return {
    ...books,
    bookMaterials,
    catalogue: new Catalogue(db, clock, workbooks, bookMaterials),
    memberships: new Memberships(db, clock, receipts, workbooks, standings),
    stageChoices: new StageChoices(db, workbooks, wordStates),
    ownBooks,
    waitingWords,
    bookViews: new BookViews(workbooks, standings, wordStates, schedules, studySettings),
    schedules,
    reviews: new Reviews({ clock, dictionary, receipts, schedules, studyEvents, wordStates }),
    speedStudy: new SpeedStudy({ ...books, favorites: ground.favorites, receipts, schedules, tasks }),
    trainingResults: new TrainingResults({ ...books, dictionary, receipts, studyEvents, wrongWords }),
    handwriting: new Handwriting(db, dictionary, uploads),
    walkman: new Walkman({ ...books, clock, db, favorites: ground.favorites, schedules, wrongWords }),
    wrongWords,
    wordBank,
    tasks,
    taskRecords,
    preparations: new Preparations({ clock, db, ...books, tasks, taskRecords, preparedGroups }),
    exerciseSessions,
    exercises: new Exercises({
      clock,
      db,
      ...books,
      wrongWords,
      tasks,
      queues,
      preparedGroups,
      exerciseSessions,
    }),
  };
}
