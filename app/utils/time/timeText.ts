import { twoDigits } from './durationText';
import { serverTime } from './studyDay';

const MINUTE = 60;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const MONTH = 30 * DAY;

/** From here on a time can only be meant in milliseconds. */
const MILLISECONDS_FROM = 1e12;

/** Of what the server dates. */
const ageIn = (time: number): number => Math.floor(serverTime() / 1000) - time;

/** Unix seconds of a time that a record gives in seconds or milliseconds; 0 for none. */
export function unixSeconds(value: unknown): number {
  const time = Number(value) || 0;
  return time > MILLISECONDS_FROM ? Math.floor(time / 1000) : time;
}

/** A day of the phone's own time zone, such as "2026-03-05"; empty without a time. Times are in Unix seconds here. */
export function dayText(time: number): string {
  if (!time) return '';
  const date = new Date(time * 1000);
  return [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join('-');
}

/** As "3月5日". */
export function monthDayText(time: number): string {
  const date = new Date(time * 1000);
  return `${date.getMonth() + 1}月${date.getDate()}日`;
}

/** As "2026年3月5日"; empty without a time. */
export const longDayText = (time: number): string =>
  time ? `${new Date(time * 1000).getFullYear()}年${monthDayText(time)}` : '';

/** The time of day on the phone, such as "09:07". */
export function clockText(time: number): string {
  const date = new Date(time * 1000);
  return `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
}

/** "2026-03-05 09:07"; empty for what is no time. */
export const minuteText = (time: number): string =>
  new Date(time * 1000).getTime() ? `${dayText(time)} ${clockText(time)}` : '';

function recently(time: number): string {
  const age = ageIn(time);
  if (age < MINUTE) return '刚刚';
  if (age < HOUR) return `${Math.floor(age / MINUTE)}分钟前`;
  if (age < DAY) return `${Math.floor(age / HOUR)}小时前`;
  return age < MONTH ? `${Math.floor(age / DAY)}天前` : '';
}

/** How long ago something was said; from a month on, in months. */
export const relativeTime = (time: number): string =>
  time ? recently(time) || `${Math.floor(ageIn(time) / MONTH)}个月前` : '';

/** How long ago something appeared; from a month on, its day. */
export const relativeDay = (time: number): string => (time ? recently(time) || dayText(time) : '');

const WEEK = 7 * DAY;

/** The lists of the community differ in whether they say "昨天", and in whether they count weeks. */
const postAgeVariants = {
  note: { yesterday: true, weeks: true },
  comment: { yesterday: true, weeks: false },
  question: { yesterday: true, weeks: false },
  favorite: { yesterday: false, weeks: false },
} as const;

type PostAgeVariant = keyof typeof postAgeVariants;

/** How long ago something was posted: a minute at least, and from a month on its day, such as "3-7". */
export function postAge(time: number, variant: PostAgeVariant): string {
  if (!time) return '';
  const { yesterday, weeks } = postAgeVariants[variant];
  const age = ageIn(time);
  if (age >= MONTH) {
    const date = new Date(time * 1000);
    return `${date.getMonth() + 1}-${date.getDate()}`;
  }
  if (weeks && age >= WEEK) return `${Math.floor(age / WEEK)}周前`;
  if (yesterday && age >= DAY && age < 2 * DAY) return '昨天';
  return age < MINUTE ? '1分钟前' : recently(time);
}
