/*
 * Times the community's lists and searches among 50,000 notes and as many questions, then the
 * answers given in ten duels. The posts go directly into the stores in one transaction, while the
 * measured calls come from a learner of the started install. The posts have to be there before
 * anything is measured.
 */
import { Agent } from 'node:http';
import type { PkMatch } from '../../contract/duel';
import type { Walk } from '../../e2e/kit/browser';
import { Install, type Learner } from '../../e2e/kit/install';
import { readCommunitySamples } from '../../server/community/files';
import { inTransaction } from '../../server/database/database';
import { QUESTIONS } from '../../server/duels/rules';
import { answerTime, measureAnswers, median, percentile, row } from './figures';

const POSTS = 50_000;
const DUELS = 10;

/** Lists and searches among many posts as long as those that ship, and the answers of duels. */
export async function benchCommunity(walk: Walk): Promise<void> {
  const install = await Install.start(walk);
  const learner = install.learner();
  addPosts(install, POSTS);

  const lists = { notes: '/note_community/feed', questions: '/qa/questionList' };
  for (const [name, path] of Object.entries(lists)) {
    await measureAnswers(learner, {
      [`${POSTS} ${name}, first page`]: [path],
      [`${POSTS} ${name}, a word that some have`]: [`${path}?keyword=${encodeURIComponent('动词')}`],
      [`${POSTS} ${name}, a word that none has`]: [`${path}?keyword=${encodeURIComponent('龘龘')}`],
    });
  }
  await measureDuels(learner);
}

/** So many notes and as many questions. */
export function addPosts({ house: { db, accounts, notes, helpBoard } }: Install, posts: number): void {
  const samples = readCommunitySamples();
  inTransaction(db, () => {
    // Samples are taken in turn: with 30 of them, post 30 repeats sample 0 under another writer.
    for (let count = 0; count < posts; count += 1) {
      const note = samples.notes[count % samples.notes.length]!;
      const question = samples.questions[count % samples.questions.length]!;
      // The same post again by the same learner would count as a repeated request.
      const writer = accounts.create(String(13_600_000_000 + count));
      notes.add(writer, { title: note.title, content: note.text, tags: note.tags, is_public: 1 }, []);
      helpBoard.ask(writer, { title: question.title, content: question.text, tag_id: 1, images: '[]' });
    }
  });
  // Moves the write-ahead log into the database file and empties it, so that the measured reads
  // need not look through a log of all these posts. It can only follow the commit.
  db.pragma('wal_checkpoint(TRUNCATE)');
}

/**
 * Plays the duels one after another and puts the times of all their answers into one list, so the
 * percentile is taken over answers and not over duels.
 */
async function measureDuels(learner: Learner): Promise<void> {
  // One connection serves all answers, so that setting it up doesn't weigh on each time.
  const agent = new Agent({ keepAlive: true });
  const times: number[] = [];
  for (let duel = 0; duel < DUELS; duel += 1) {
    const { battle_id } = await learner.post<PkMatch>('/pk/matchCreate', { mode: 'ai', match_mode: 'ranked' });
    const answer = { headers: { token: learner.token }, body: { battle_id, selected_option: 'A', cost_ms: 2000 } };
    for (let question = 0; question < QUESTIONS; question += 1) {
      // Asked before each answer, but left out of the times.
      await learner.get('/pk/battleState', { battle_id });
      times.push(await answerTime(`${learner.install.address}/api/pk/battleAnswer`, agent, answer));
    }
  }
  agent.destroy();
  row("a duel's answer: median", median(times), 'ms');
  row("a duel's answer: 95th percentile", percentile(times, 0.95), 'ms');
}
