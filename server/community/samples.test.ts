/*
 * Tests the sample community as a whole: that it is settled once, that team progress follows the
 * study diary, and that what is taken down stays down. The tests act partly through the API as a
 * reader and partly on the stores of the house, since taking down and giving back are called
 * directly with a post that `readPost` has found.
 */
import { describe, expect, it } from 'vitest';
import type { TeamDetail } from '../../contract/team';
import { businessDay } from '../clock';
import { Content } from '../content';
import { furnish } from '../furnish';
import { readPost } from '../reports/posts';
import { giveBack, takeDown } from '../reports/takeDown';
import { testServer } from '../testing';
import { readCommunitySamples } from './files';
import { settleCommunity } from './samples';

describe('the community of a fresh install', () => {
  it("is settled once, and its teams' words stay those of the diary", async () => {
    const { house, clock, learner } = await testServer({ shipped: true, samples: true });
    // The server has already settled its samples. This second call must stop at the first sample
    // learner it finds in a team, or the counts below would double.
    settleCommunity(house, readCommunitySamples());
    const counts = ['note', 'qa_question', 'team'].map((table) =>
      house.db.prepare(`SELECT COUNT(*) FROM ${table}`).pluck().get(),
    );
    expect(counts).toEqual([24, 24, 3]);

    // The settled days end with the day of the install, so today's words can reach the team only
    // through what the sample learners have studied since.
    clock.pass({ days: 3 });
    const { members } = (await learner().get<TeamDetail>('/team/detail', { team_id: 1 })).data;
    const diary = members.map(({ user_id }) => house.studyEvents.sum(user_id, 'words', businessDay(clock)));
    expect(members.map(({ done_words }) => done_words)).toEqual(diary);
    // Lists of nothing but zeros would agree as well, so at least one member must have studied
    // today.
    expect(Math.max(...diary)).toBeGreaterThan(0);
  });

  it('stays without what the operator has taken down, and without the reports on it', async () => {
    const { house, learner } = await testServer({ shipped: true, samples: true });
    const reader = learner();
    const types = ['community_note', 'qa_question', 'dict_comment', 'pronunciation_ugc', 'article'] as const;
    // The other samples are taken by id 1, but the article by whichever id the list shows first.
    const { id: article } = house.articles.list({ limit: 1, offset: 0 }).list[0]!;
    for (const type of types) {
      const id = type === 'article' ? article : 1;
      expect((await reader.post('/report/create', { target_type: type, target_id: id, reason: '其他' })).code).toBe(1);
      takeDown(house, readPost(house.db, type, id)!);
    }
    // A new `Content` remembers no file states, so what it refreshes is read anew instead of being
    // skipped as unchanged. Neither that nor furnishing again may bring back what was taken down.
    furnish(house, new Content(house));
    // The last type is the article, which is checked by reading it as the reader would.
    expect(types.slice(0, -1).map((type) => readPost(house.db, type, 1))).toEqual(Array(4).fill(undefined));
    expect(() => house.articles.read(reader.id, article)).toThrow('文章不存在或已下架');
    expect(house.reports.latest()).toEqual([]);
    // A hidden article is found only when asked for as such. That it can be read again under the
    // same id shows that its row outlived both the taking down and the new reading of the files.
    giveBack(house, readPost(house.db, 'article', article, 'hidden')!);
    expect(house.articles.read(reader.id, article)).toMatchObject({ id: article });
  });

  it('takes down a reported note that was hidden meanwhile, but no private note that nobody reported', async () => {
    const { house, learner } = await testServer();
    const [author, reader] = [learner(), learner()];
    const draft = { title: '广告', content: '加我好友', tags: [], is_public: 1 };
    // The first note is public and gets reported, the second is private from the start.
    const [reported, diary] = [1, 0].map((is_public) => house.notes.create(author.id, { ...draft, is_public }));
    await reader.post('/report/create', { target_type: 'community_note', target_id: reported, reason: '其他' });
    // Hiding the note after the report must not put it out of reach: `readPost` still has to find
    // it below, though it finds no private note without a report.
    await house.notes.update(author.id, reported!, { ...draft, is_public: 0 });

    takeDown(house, readPost(house.db, 'community_note', reported!)!);
    expect(readPost(house.db, 'community_note', diary!)).toBeUndefined();
    // The author makes the note public again, as `draft` says. It stays in their own list but gets
    // no community note, so readers still cannot open it.
    await house.notes.update(author.id, reported!, draft);
    expect((await reader.get('/note_community/detail', { id: reported! })).code).toBe(0);
    expect(house.notes.list(author.id, '', { limit: 10, offset: 0 }).list).toMatchObject([
      { id: diary },
      { id: reported, community_note_id: 0 },
    ]);
  });
});
