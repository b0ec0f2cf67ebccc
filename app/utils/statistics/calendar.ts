import type { LearningCalendarMonth } from '../../../contract/statistics';
import { learningApi } from '../../api/learningApi';
import { recordOf, textIn } from '../records/fields';
import { twoDigits } from '../time/durationText';
import { studyDay } from '../time/studyDay';
import { Figures } from './figures';

interface CalendarCell {
  /** 0 before the first and after the last of the month. */
  day: number;
  date: string;
}

interface StudiedMonth {
  days: string[];
  /** Some old records have no date. */
  isPartial: boolean;
}

const [FIRST_YEAR, LAST_YEAR] = [2000, 2099];

/** Months are written as "2026-03". */
function firstOf(month: string, monthsLater = 0): Date {
  return new Date(Date.UTC(Number(month.slice(0, 4)), Number(month.slice(5)) - 1 + monthsLater));
}

/** Whole weeks, from Sunday on. */
export function calendarCells(month: string): CalendarCell[] {
  const blanks = firstOf(month).getUTCDay();
  const days = new Date(firstOf(month, 1).getTime() - 1).getUTCDate();
  return Array.from({ length: 7 * Math.ceil((blanks + days) / 7) }, (_, at) => {
    const day = at - blanks + 1;
    return day >= 1 && day <= days ? { day, date: `${month}-${twoDigits(day)}` } : { day: 0, date: '' };
  });
}

/** The month that a page shows, with the days on which the learner has studied. */
export class LearningCalendar {
  today = studyDay();
  month = this.today.slice(0, 7);
  readonly studied = new Figures<StudiedMonth>();

  /** When it comes into sight: the day may have changed. */
  show(): void {
    this.today = studyDay();
    void this.fetchCalendar();
  }

  /** Whether there is such a month. */
  changeMonth(delta: 1 | -1): boolean {
    const first = firstOf(this.month, delta);
    if (first.getUTCFullYear() < FIRST_YEAR || first.getUTCFullYear() > LAST_YEAR) return false;
    this.month = first.toISOString().slice(0, 7);
    void this.fetchCalendar();
    return true;
  }

  async fetchCalendar(): Promise<void> {
    const { month } = this;
    let today = '';
    const isTaken = await this.studied.loadAnew(async () => {
      const data = recordOf<LearningCalendarMonth>((await learningApi.calendar({ month })).data);
      if (data.month !== month || !Array.isArray(data.days)) throw new Error('calendar_unavailable');
      today = textIn(data, 'today');
      return { days: data.days.map(String), isPartial: data.history_status === 'partial' };
    });
    if (isTaken) this.today = today;
  }
}
