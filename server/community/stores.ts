/*
 * Opens the stores for notes, questions, teams and duels on top of stores that exist already. They
 * are built in the order in which they need each other: teams before their progress, battles
 * before matchmaking. A listener on the study events also carries the words of sample learners
 * into their teams.
 */
import type { Clock } from '../clock';
import type { Asides } from '../database/asides';
import type { Db } from '../database/database';
import { Battles } from '../duels/battles';
import { DuelRecords } from '../duels/duelRecords';
import { Matchmaking } from '../duels/matchmaking';
import type { VocabularyStores } from '../learning/stores';
import { CommunityNotes } from '../notes/communityNotes';
import { Notes } from '../notes/notes';
import type { SampleLearners } from '../people/sampleLearners';
import type { Points } from '../points/points';
import { HelpBoard } from '../qa/helpBoard';
import type { StudyEvents } from '../study/studyEvents';
import { TeamProgress } from '../teams/teamProgress';
import { Teams } from '../teams/teams';
import type { Uploads } from '../uploads/uploads';

/**
 * What has to be open before. The spread into `Battles` hands all of it on, so a field added here
 * reaches them too.
 */
interface Ground extends Pick<VocabularyStores, 'wordBank' | 'workbooks' | 'wrongWords'> {
  asides: Asides;
  clock: Clock;
  db: Db;
  points: Points;
  sampleLearners: SampleLearners;
  studyEvents: StudyEvents;
  uploads: Uploads;
}

/**
 * Derived from the returned object, so a store added there is known to the type at once.
 */
export type CommunityStores = ReturnType<typeof openCommunityStores>;

/** The wing of the house in which learners meet. */
export function openCommunityStores(ground: Ground) {
  const { asides, clock, db, points, sampleLearners, studyEvents, uploads } = ground;
  const battles = new Battles({ ...ground, duelRecords: new DuelRecords(db, points) });
  const teams = new Teams(db, clock);
  const teamProgress = new TeamProgress(db, clock, teams);
  // `settleCommunity` fills in the past days of a sample learner, and this adds what they study
  // later. Other kinds of study and other learners are passed over. It must be registered before
  // such events are added, as it hears of none that came earlier.
  studyEvents.onAdded((userId, { kind, day, amount }) => {
    if (kind === 'words' && sampleLearners.has(userId)) teamProgress.takeSampleDay(userId, day, amount);
  });
  return {
    notes: new Notes(db, clock, uploads),
    communityNotes: new CommunityNotes(db, clock),
    helpBoard: new HelpBoard(db, clock, asides, uploads, points),
    battles,
    matchmaking: new Matchmaking(db, clock, battles),
    teams,
    teamProgress,
  };
}
