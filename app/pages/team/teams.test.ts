// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { foundTeam } from '../../../server/community/testing';
import { newApp, openApp } from '../../testing/openApp';
import { isOn, newStudy, sentTo } from '../../testing/study';
import { tapInTurn as tap } from '../../testing/tapInTurn';

describe('a study team', () => {
  it('is founded once, joined by its code, studied for and left', async () => {
    const { app: mate, server } = await newStudy({ words: 7 });
    // Both phones share one server; otherwise the mate could not find the team.
    const owner = await openApp('/pages/team/create', { server });
    await owner.fill('小队名称', ' 晨读 & 夜读 ');
    // Five steps down end at a daily target of 10. The last name is tapped twice on purpose: the
    // list of sent requests below must hold a single one, with the outer spaces of the name gone
    // and the "&" intact.
    await tap(owner, ...Array<string>(5).fill('减少每日目标词数'), '公开小队', '创建小队', '创建小队');
    await owner.pass({ seconds: 2 });
    expect(sentTo(owner, '/team/create')).toMatchObject([{ name: '晨读 & 夜读', daily_target: 10, is_public: 0 }]);
    await tap(owner, '邀请');

    await mate.open('/pages/team/join');
    // What the invitation copied is filled in unchanged, so the search has to find a team that is
    // not public from that text.
    await mate.fill('邀请码', owner.phone.clipboard);
    await tap(mate, '晨读 & 夜读', '确定');
    await mate.pass({ seconds: 2 });
    await tap(mate, '等待准备');
    expect(mate.phone.toasts.at(-1)).toBe('等待所有成员准备');
    // Six times the next word and then the end make up the 7 words of this study.
    await tap(mate, '准备好了', '开始刷词', ...Array<string>(6).fill('下一词'), '完成');

    await mate.open('/pages/team/index');
    expect(mate.text()).toMatch(/今日已完成 7\/10 词.*队内排名 #1/);
    await tap(mate, '继续学习');
    // The mate has 7 of 10 words, 70%, and the owner none: the mean of both is 35%. In the room
    // the targets add up, so the same 7 words stand against 20.
    expect(mate.text()).toMatch(/小队平均 35%.*0\/2人完成.*未开始.*我.*学习中.*今日已背 7 词/);
    await mate.open('/pages/team/room?team_id=1');
    expect(mate.text()).toMatch(/房间成员（2\/6）.*7 \/ 20 词.*加入了小队/);
    await tap(mate, '返回', '确定');
    await mate.pass({ seconds: 1 });
    expect([isOn(mate, 'team/room'), server.house.teams.membership(mate.learner.id)]).toEqual([false, undefined]);
  });

  it('lets a visitor look and join, but neither start, invite nor leave', async () => {
    const app = await newApp();
    await foundTeam(app.server.learner());
    await app.open('/pages/team/index');
    await tap(app, '晨读小队', '邀请');
    expect([app.phone.toasts, app.controls('准备')]).toEqual([['请先加入小队'], []]);
    await tap(app, '返回');
    expect(app.text()).toContain('还没有加入小队');
    await tap(app, '晨读小队', '加入小队', '准备好了');
    // The first toast is the refused invitation from above, so it is left out.
    expect(app.phone.toasts.slice(1)).toEqual(['加入成功', '已准备！']);
  });

  it('is searched for by the newest keyword alone', async () => {
    const app = await newApp();
    await foundTeam(app.server.learner());
    await app.open('/pages/team/join');
    const release = app.network.hold('/team/list');
    // After 300 ms each keyword is searched for, so two requests wait at once. 晨读 would find the
    // team and 夜读 finds none; an empty result therefore shows that the older answer was not taken.
    for (const keyword of ['晨读', '夜读']) await app.fill('邀请码', keyword).then(() => app.pass({ ms: 300 }));
    release();
    await app.settle();
    expect(app.text()).toContain('未找到相关小队');
  });
});
