/*
 * Prepares notes, cleared stages, duels, favourite questions and team membership, and answers the
 * query that leads to them. Most work goes through the API as the learner; the stages are cleared
 * directly in the house. Where a page needs the content but no query, the helper's answer is
 * dropped for an empty string.
 */
import type { PkMatch } from '../../contract/duel';
import type { TeamSummary } from '../../contract/team';
import { catalogueBook } from '../../server/learning/testing';
import type { Learner } from '../kit/install';
import type { Addresses } from './address';

/**
 * Writes two notes one after the other and answers the id of the second, so the editor opens on
 * the one with two tags and two lines.
 */
async function writeNotes(learner: Learner): Promise<string> {
  const write = (title: string, content: string, tags: string[]) =>
    learner.post<{ id: number }>('/note/create', { title, content, tags, is_public: 0 });
  await write('今天学到的', '「大丈夫です」也可以表示“不用了”。', ['例句']);
  return `id=${(await write('まで和までに', 'まで：一直做到那个时候。\nまでに：在那之前做完。', ['语法', '例句'])).id}`;
}

async function clearStages(learner: Learner): Promise<string> {
  const { house } = learner.install;
  const book = house.workbooks.join(learner.id, catalogueBook(house, 'n5'));
  // One transaction keeps all the words or none, and immediate() takes the write lock at the start
  // instead of at the first write.
  house.db
    .transaction(() => {
      // Stages are lists of entry ids; the first five are flattened into one list, and a book with
      // fewer stages is simply learned whole.
      for (const entryId of house.workbooks.stages(book.id).slice(0, 5).flat()) {
        house.learnedWords.learn(learner.id, book, {
          entryId,
          state: { familiarity: 1, mark_type: '' },
          flawless: true,
        });
      }
    })
    .immediate();
  return `workbook_id=${book.id}`;
}

async function duel(learner: Learner): Promise<string> {
  const match = await learner.post<PkMatch>('/pk/matchCreate', { mode: 'ai', match_mode: 'ranked' });
  return `battle_id=${match.battle_id}&is_ai=1`;
}

async function joinTeam(learner: Learner): Promise<string> {
  const { list } = await learner.get<{ list: TeamSummary[] }>('/team/list', { sort: 'recommend' });
  // Joins the first team that is recommended. An empty list would make this line throw.
  await learner.post('/team/join', { team_id: list[0]!.team_id });
  return `team_id=${list[0]!.team_id}`;
}

/**
 * Becomes [{"headword":"約束"},…] and is then percent-encoded, since quotes, brackets and kana
 * cannot stand bare in a query.
 */
const missed = encodeURIComponent(JSON.stringify(['約束', '準備', 'うるさい'].map((headword) => ({ headword }))));

export default {
  'pages/quest/index': clearStages,
  'pages/quest/playing': (learner) => `workbook_id=${catalogueBook(learner.install.house, 'n5')}&stage_no=2`,
  'pages/notes/index': (learner) => writeNotes(learner).then(() => ''),
  'pages/notes/edit': writeNotes,
  'pages/notes/detail': 'communityId=3',
  'pages/community/question-detail': 'id=1',
  async 'pages/community/qa-favorites'(learner) {
    // The call toggles, so this relies on a learner who has not marked these questions yet; a
    // second run would take the marks away.
    for (const id of [2, 3]) await learner.post('/qa/questionToggleFavorite', { id });
    return '';
  },
  'pages/pk/find': async (learner) =>
    `match_id=${(await learner.post<PkMatch>('/pk/matchCreate', { mode: 'random', match_mode: 'normal' })).match_id}`,
  'pages/pk/found': duel,
  'pages/pk/battle': duel,
  'pages/pk/victory': 'my_score=185&op_score=120&is_ai=1&point_reward=5',
  'pages/pk/defeat': `my_score=95&op_score=120&score_delta=-12&wrong=${missed}`,
  'pages/team/index': (learner) => joinTeam(learner).then(() => ''),
  'pages/team/room': joinTeam,
  'pages/team/task': joinTeam,
} satisfies Addresses;
