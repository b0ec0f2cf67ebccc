import type { Clock } from '../clock';
import type { Db } from '../database/database';
import type { Dictionary } from '../dictionary/dictionary';
import { WordBank } from '../questions/wordBank';
import type { Settings } from '../settings';
import type { Speech } from '../speech/speech';
import type { StudyEvents } from '../study/studyEvents';
import type { StudySettings } from '../study/studySettings';
import { BookViews } from '../workbook/bookViews';
import { Catalogue } from '../workbook/catalogue';
import { LearnedWords } from '../workbook/learnedWords';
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

interface Ground {
  settings: Settings;
  clock: Clock;
  db: Db;
  dictionary: Dictionary;
  speech: Speech;
  studyEvents: StudyEvents;
  studySettings: StudySettings;
}

export type VocabularyStores = ReturnType<typeof openVocabularyStores>;

/** The wing of the house in which words are learned, from the books up to the exercise. */
export function openVocabularyStores({ settings, clock, db, dictionary, speech, studyEvents, studySettings }: Ground) {
  const workbooks = new Workbooks(db);
  const wordStates = new WordStates(db, dictionary);
  const learnedWords = new LearnedWords(db, clock, wordStates, studyEvents);
  const standings = new Standings(db, clock, workbooks, learnedWords, studySettings);
  const wrongWords = new WrongWords(db, clock);
  const wordBank = new WordBank(dictionary);
  const queues = new Queues(dictionary, wordBank, speech, workbooks);
  const tasks = new Tasks(db, workbooks, standings, queues);
  const taskRecords = new TaskRecords(dictionary, wordStates);
  const preparedGroups = new PreparedGroups(db, clock, queues);
  const exerciseSessions = new ExerciseSessions(db, clock);
  const books = { workbooks, standings, wordStates, learnedWords };
  return {
    ...books,
    catalogue: new Catalogue(db, clock),
    bookViews: new BookViews(workbooks, standings, wordStates, learnedWords, studySettings),
    wrongWords,
    wordBank,
    tasks,
    taskRecords,
    preparations: new Preparations({ settings, clock, db, ...books, tasks, taskRecords, preparedGroups }),
    exerciseSessions,
    exercises: new Exercises({
      ...{ settings, clock, db, ...books },
      ...{ wrongWords, tasks, queues, preparedGroups, exerciseSessions },
    }),
  };
}
