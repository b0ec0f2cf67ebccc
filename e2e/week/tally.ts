/** One line of the points log. */
interface Booking {
  title: string;
  points: number;
}

export const CHECK_IN: Booking = { title: '每日打卡奖励', points: 5 };
export const TASK_DONE: Booking = { title: '学习任务奖励', points: 10 };
export const QUESTIONS_DONE: Booking = { title: '刷题奖励', points: 5 };
export const LISTENING_DONE: Booking = { title: '跟读奖励', points: 5 };
export const DUEL_WON: Booking = { title: 'PK对战胜利奖励', points: 5 };

export const achievement = (name: string, points: number): Booking => ({ title: `成就「${name}」`, points });

export class Day {
  readonly learned: string[] = [];
  readonly reviewed = new Set<string>();
  readonly forgotten: string[] = [];
  readonly bookings: Booking[] = [];
  answered = 0;
  right = 0;
  dictated = 0;
  listenedSeconds = 0;

  constructor(readonly date: string) {}

  /** Spelling, listening and duels don't make it one. */
  get isStudyDay(): boolean {
    return this.learned.length + this.reviewed.size + this.answered > 0;
  }
}

const sum = (numbers: number[]): number => numbers.reduce((all, one) => all + one, 0);

/** What the road has done, counted by the road itself: it asks neither app nor server for a figure. */
export class Tally {
  readonly days: Day[] = [];
  dailyGoal = 0;

  get today(): Day {
    return this.days.at(-1)!;
  }

  get thisMonth(): Day[] {
    return this.days.filter(({ date }) => date.slice(0, 7) === this.today.date.slice(0, 7));
  }

  total(figure: (day: Day) => number, days = this.days): number {
    return sum(days.map(figure));
  }

  learned(days = this.days): number {
    return this.total((day) => day.learned.length, days);
  }

  /** A word that was reviewed on two days is one word, and two reviews. */
  get reviewedWords(): number {
    return new Set(this.days.flatMap((day) => [...day.reviewed])).size;
  }

  get reviews(): number {
    return this.total((day) => day.reviewed.size);
  }

  /** Today does not break it before it is over. */
  get streak(): number {
    const days = this.today.isStudyDay ? this.days : this.days.slice(0, -1);
    return days.length - 1 - days.findLastIndex((day) => !day.isStudyDay);
  }

  get bookings(): Booking[] {
    return this.days.flatMap((day) => day.bookings);
  }

  get achievements(): number {
    return this.bookings.filter(({ title }) => title.startsWith('成就')).length;
  }

  get balance(): number {
    return this.earned() - this.spent();
  }

  earned(days = this.days): number {
    return this.total((day) => sum(day.bookings.map(({ points }) => Math.max(0, points))), days);
  }

  spent(days = this.days): number {
    return this.total((day) => sum(day.bookings.map(({ points }) => Math.max(0, -points))), days);
  }

  book(...bookings: Booking[]): void {
    this.today.bookings.push(...bookings);
  }
}
