import { expect, type Locator, type Page } from '@playwright/test';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { businessDay } from '../../server/clock';
import { type House, openHouse } from '../../server/house';
import { readSettings } from '../../server/settings';
import { logInNewLearner, pageOn, type Walk } from '../kit/browser';
import { openAt } from '../kit/install';
import { tap } from '../steps/tap';
import { MovedClock } from './movedClock';
import { Day, Tally } from './tally';

/** Half past seven in China is still the day before in UTC. */
const morningOf = (date: string): number => Date.parse(`${date}T07:30+08:00`);

const tabs = {
  查词: 'index/index',
  刷词: 'practice/index',
  刷题: 'quiz/index',
  跟读: 'listen/index',
  资讯: 'shop/home',
} as const;

/** A learner with a phone, on an install of their own whose time the road moves. */
export class Week {
  readonly tally = new Tally();
  readonly learnerId: number;

  private constructor(
    readonly phone: Page,
    readonly mobile: string,
    readonly clock: MovedClock,
    /** Only to look up what a good learner knows: the right answers. */
    readonly house: House,
  ) {
    this.learnerId = house.db.prepare<[string], number>('SELECT id FROM user WHERE mobile = ?').pluck().get(mobile)!;
    this.tally.days.push(new Day(businessDay(clock)));
  }

  /** The server has its first start on that morning too, so the week is the same whenever the road is walked. */
  static async signUp(walk: Walk, date: string): Promise<Week> {
    const data = await mkdtemp(join(tmpdir(), 'varnelo-week-'));
    walk.afterwards(() => rm(data, { recursive: true, force: true }));
    const clock = new MovedClock(join(data, 'clock-offset'), morningOf(date));
    const baseURL = await walk.startServer(data, clock.serverSettings);
    const house = openHouse(readSettings({ VARNELO_DATA: data }), clock);
    walk.afterwards(async () => house.db.close());

    const phone = await walk.openPhone('about:blank', {
      baseURL,
      permissions: ['microphone'],
      reducedMotion: 'reduce',
    });
    await clock.putOn(phone);
    await phone.goto('/');
    return new Week(phone, await logInNewLearner(phone), clock, house);
  }

  /** The page on top, by its route below `pages/`. */
  on(route: string): Locator {
    return pageOn(this.phone, `pages/${route}`);
  }

  /** From a page that has the tab bar. */
  async goToTab(name: keyof typeof tabs): Promise<Locator> {
    const tab = this.on(tabs[name]);
    if (!(await tab.isVisible())) await tap(this.phone, name);
    await tab.waitFor();
    return tab;
  }

  /** Starts the app anew, at a page to which no link leads. */
  open(route: string): Promise<Locator> {
    return openAt(this.phone, `/pages/${route}`);
  }

  async leave(page: Locator): Promise<void> {
    await tap(page, '返回');
    await page.waitFor({ state: 'detached' });
  }

  /** The app is put aside, not closed: what it has in memory is a day old when it is shown again. */
  async nextMorning(): Promise<void> {
    const date = businessDay(this.clock, 1);
    await this.phone.evaluate("dispatchEvent(new Event('pagehide'))");
    await this.clock.moveTo(morningOf(date));
    await this.phone.evaluate("dispatchEvent(new Event('pageshow'))");
    this.tally.days.push(new Day(date));
  }

  passSeconds(seconds: number): Promise<void> {
    return this.clock.moveTo(this.clock.now() + seconds * 1000);
  }
}

/** A blank in a phrase stands for any white space or none. "5 词" is not found in "15 词". */
export function phrasePattern(phrase: string): RegExp {
  const words = phrase.split(' ').map((word) => word.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'));
  const [start, end] = [/^\d/.test(phrase) ? '(?<![\\d.])' : '', /\d$/.test(phrase) ? '(?![\\d.])' : ''];
  return new RegExp(start + words.join('\\s*') + end);
}

export async function shows(page: Locator, ...phrases: string[]): Promise<void> {
  for (const phrase of phrases) await expect(page).toContainText(phrasePattern(phrase), { useInnerText: true });
}
