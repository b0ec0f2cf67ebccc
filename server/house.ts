/*
 * Builds the one object through which domains reach their stores, over a single database.
 * `openHouse` first makes the stores that others take as constructor arguments, then a literal
 * with the rest, and last the account and community stores, which are opened from that literal.
 * The order follows these dependencies. A shared store is created once and handed on, so that its
 * users work with the same instance. Callers may bring their own clock and database; the database
 * file is opened only when none is passed.
 */
import { join } from 'node:path';
import { Accounts } from './accounts/accounts';
import { Codes } from './accounts/codes';
import { AccountDeletions } from './accounts/deletions';
import { Sessions } from './accounts/sessions';
import { type AccountStores, openAccountStores } from './accounts/stores';
import { ThirdAccounts } from './accounts/thirdAccounts';
import { WrongTries } from './accounts/wrongTries';
import { UsageEvents } from './analytics/usageEvents';
import { Articles } from './articles/articles';
import { systemClock, type Clock } from './clock';
import { Comments } from './comments/comments';
import { type CommunityStores, openCommunityStores } from './community/stores';
import { Asides } from './database/asides';
import { openDatabase, type Db } from './database/database';
import { Dictionary } from './dictionary/dictionary';
import { SearchHistory } from './dictionary/searchHistory';
import { Suggestions } from './dictionary/suggestions';
import { type Exams, openExams } from './exam/exams';
import { Favorites } from './favorites/favorites';
import { Feedback } from './feedback/feedback';
import { Frames } from './frames/frames';
import { Receipts } from './http/receipts';
import type { IdentityProviders } from './identity/providers';
import { SimulatedIdentities } from './identity/simulated';
import { Leaderboard } from './leaderboard/leaderboard';
import { openVocabularyStores, type VocabularyStores } from './learning/stores';
import { type Listen, openListen } from './listen/listen';
import { Notifications } from './messages/notifications';
import { SampleLearners } from './people/sampleLearners';
import { Phone } from './phone/phone';
import { Points } from './points/points';
import { Pronunciations } from './pronunciation/pronunciations';
import { Reports } from './reports/reports';
import { projectFolder, type Settings } from './settings';
import { openShop, type Shop } from './shop/shop';
import { AppUpdates } from './site/appUpdates';
import { installedVoice } from './speech/openJtalk';
import { Speech } from './speech/speech';
import { StudyEvents } from './study/studyEvents';
import { StudySettings } from './study/studySettings';
import { Support } from './support/support';
import { Uploads } from './uploads/uploads';

/** What every domain may use. */
export interface House extends AccountStores, CommunityStores, VocabularyStores {
  /**
   * `Codes` receives `codesAnHour` as a plain number when the house opens, so a later change to
   * this object does not reach it.
   */
  settings: Settings;
  /**
   * Stores that take a clock get this one, so a clock passed to `openHouse` sets the time for all
   * of them together.
   */
  clock: Clock;
  db: Db;
  asides: Asides;
  phone: Phone;
  uploads: Uploads;
  codes: Codes;
  sessions: Sessions;
  accounts: Accounts;
  accountDeletions: AccountDeletions;
  points: Points;
  frames: Frames;
  /**
   * Empty unless the settings ask for simulated identities.
   */
  identities: IdentityProviders;
  thirdAccounts: ThirdAccounts;
  receipts: Receipts;
  notifications: Notifications;
  support: Support;
  shop: Shop;
  studyEvents: StudyEvents;
  studySettings: StudySettings;
  leaderboard: Leaderboard;
  sampleLearners: SampleLearners;
  usageEvents: UsageEvents;
  appUpdates: AppUpdates;
  dictionary: Dictionary;
  speech: Speech;
  suggestions: Suggestions;
  searchHistory: SearchHistory;
  exams: Exams;
  favorites: Favorites;
  comments: Comments;
  pronunciations: Pronunciations;
  articles: Articles;
  listen: Listen;
  reports: Reports;
  feedback: Feedback;
}

/**
 * Needs only the data folder, so the path can be had without complete settings: `/srv/data` gives
 * `/srv/data/varnelo.db`.
 */
export const databaseFile = ({ dataFolder }: Pick<Settings, 'dataFolder'>): string => join(dataFolder, 'varnelo.db');

/** The stores over one database, for the server and for the operator's command alike. */
export function openHouse(
  settings: Settings,
  clock: Clock = systemClock,
  db: Db = openDatabase(databaseFile(settings)),
): House {
  const uploads = new Uploads(db, clock, settings.dataFolder);
  // Shared by `codes` and `accounts`, which must be given the same instance. It is not part of the
  // returned house.
  const wrongTries = new WrongTries(db, clock);
  // One instance serves both `sessions` and `articles`.
  const asides = new Asides(clock);
  const sessions = new Sessions(db, clock, asides);
  // Must follow `wrongTries` and `sessions`, and come before `accounts`, which takes all three.
  const codes = new Codes(db, clock, wrongTries, sessions, settings.codesAnHour);
  const accounts = new Accounts(db, clock, codes, sessions, uploads, wrongTries);
  // `thirdAccounts` is given this same object, so it finds no provider when the simulation is off.
  const identities = settings.simulatedIdentities ? new SimulatedIdentities(clock, settings.dataFolder) : {};
  const receipts = new Receipts(db, clock);
  const notifications = new Notifications(db, clock);
  // Made early because `points`, the sample learners, the vocabulary stores and the exams all take
  // it.
  const studyEvents = new StudyEvents(db, clock);
  const accountDeletions = new AccountDeletions(db, uploads);
  // `frames`, the shop and the feedback build on this instance, so it has to exist before them.
  const points = new Points(db, clock, studyEvents);
  const frames = new Frames(db, points);
  const usageEvents = new UsageEvents(db, clock);
  // Favorites, comments, pronunciations, suggestions, search history and the vocabulary stores all
  // look things up through this one.
  const dictionary = new Dictionary(db);
  const favorites = new Favorites(db, clock, dictionary);
  const studySettings = new StudySettings(db);
  // Clips come from the project's own content, while the cache lies in the data folder, apart from
  // what belongs to the program.
  const speech = new Speech({
    clips: join(projectFolder, 'content/speech'),
    cache: join(settings.dataFolder, 'speech'),
    synthesise: installedVoice(),
  });
  // Still lacks the account and community stores, so it cannot be declared a `House` yet; the type
  // is checked at the return.
  const house = {
    settings,
    clock,
    db,
    asides,
    phone: new Phone(clock),
    uploads,
    codes,
    sessions,
    accounts,
    accountDeletions,
    points,
    frames,
    identities,
    thirdAccounts: new ThirdAccounts(db, clock, accounts, codes, identities),
    receipts,
    notifications,
    shop: openShop({ db, clock, accountDeletions, frames, notifications, points, receipts, uploads }),
    support: new Support(db, clock, receipts, notifications, uploads),
    studyEvents,
    studySettings,
    leaderboard: new Leaderboard(db, clock),
    sampleLearners: new SampleLearners(db, clock, studyEvents, frames),
    usageEvents,
    appUpdates: new AppUpdates(db, clock, uploads.folder),
    dictionary,
    speech,
    ...openVocabularyStores({
      clock,
      db,
      dictionary,
      favorites,
      speech,
      receipts,
      uploads,
      studyEvents,
      studySettings,
    }),
    suggestions: new Suggestions(dictionary),
    searchHistory: new SearchHistory(db, clock, dictionary),
    exams: openExams(db, clock, studyEvents),
    favorites,
    comments: new Comments(db, clock, dictionary, uploads),
    pronunciations: new Pronunciations(db, clock, dictionary, uploads),
    articles: new Articles(db, clock, asides),
    listen: openListen(db, clock, usageEvents),
    reports: new Reports(db, clock),
    feedback: new Feedback(db, clock, notifications, points),
  };
  // Both openers take the literal, so neither can rely on the stores that the other one adds.
  // Where names coincide, the later spread wins.
  return { ...house, ...openAccountStores(house), ...openCommunityStores(house) };
}
