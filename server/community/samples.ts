import { DAY_SECONDS } from '../../contract/businessDate';
import { businessDay, seconds } from '../clock';
import type { House } from '../house';
import { sampleCrowd } from '../people/sampleCrowd';
import { type CommunitySamples, qaTags, type SamplePost, type SampleTeam } from './files';

const TEAM_AGE_DAYS = 14;

/** Lets the sample learners write, ask, answer and team up, once an install. A part of the transaction that settles them. */
export function settleCommunity(house: House, samples: CommunitySamples): void {
  const { db, clock, notes, communityNotes, helpBoard } = house;
  // Posts can be taken down, but a sample learner never leaves their team.
  if (db.prepare('SELECT 1 FROM team_member WHERE user_id IN (SELECT user_id FROM sample_learner)').get()) return;

  const { users, like } = sampleCrowd(db);
  const userOf = (person: number): number => users.get(person)!;
  /** Replies follow in even steps, over the first half of the time since the post. */
  const timeOf = ({ daysAgo, replies = [] }: SamplePost, reply = -1): number =>
    seconds(clock) - Math.round(daysAgo * DAY_SECONDS * (1 - (reply + 1) / (2 * replies.length + 1)));

  for (const note of samples.notes) {
    const draft = { title: note.title, content: note.text, tags: note.tags, is_public: 1 };
    const id = notes.add(userOf(note.by), draft, note.pictures ?? [], timeOf(note));
    like('note_like', id, note);
    like('note_favorite', id, { by: note.by, likes: note.kept });
    note.replies?.forEach(({ by, text }, at) => communityNotes.comment(userOf(by), id, text, timeOf(note, at)));
  }

  for (const question of samples.questions) {
    const { by, title, text, tag, likes = 0, kept = 0, replies = [] } = question;
    const draft = { title, content: text, tag_id: qaTags.find(({ name }) => name === tag)!.id, images: '[]' };
    const id = helpBoard.ask(userOf(by), draft, timeOf(question));
    like('qa_question_like', id, question);
    like('qa_favorite', id, { by, likes: kept });
    like('qa_view', id, { by, likes: Math.max(likes, kept, ...replies.map((reply) => reply.likes ?? 0)) + 4 });
    replies.forEach((reply, at) => {
      const answer = helpBoard.answer(userOf(reply.by), id, reply.text, timeOf(question, at));
      like('qa_answer_like', answer, reply);
      // What they have earned is written with their practice.
      if (reply.best) helpBoard.chooseBest(answer, 0);
    });
  }

  for (const team of samples.teams) settleTeam(house, team, team.members.map(userOf));
}

function settleTeam(house: House, { name, icon, mode, dailyTarget, seats }: SampleTeam, members: number[]): void {
  const { clock, teams, teamProgress, studyEvents } = house;
  const founded = seconds(clock) - TEAM_AGE_DAYS * DAY_SECONDS;
  const draft = { name, icon, mode, daily_target: dailyTarget, max_members: seats, is_public: 1 };
  const id = teams.create(members[0]!, draft, founded);
  members.forEach((member, at) => {
    teams.join(member, id, '', founded + at * DAY_SECONDS);
    for (let daysAgo = TEAM_AGE_DAYS - at - 1; daysAgo >= 0; daysAgo -= 1) {
      const day = businessDay(clock, -daysAgo);
      teamProgress.takeSampleDay(member, day, studyEvents.sum(member, 'words', day));
    }
  });
}
