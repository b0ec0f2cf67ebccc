import type { House } from './house';
import type { Slice } from './http/paging';

export interface Command {
  /** What stands behind its name, such as `<message> <text>`. */
  words?: string;
  does: string;
  /** What it throws is told to the operator. */
  run(house: House, ...words: string[]): void | Promise<void>;
}

/** A domain's `commands.ts` exports one of these. A name is an action, most often after its subject: "support answer". */
export type Commands = Record<string, Command>;

/** On one line, as it is: what learners write may hold line breaks that feign more records, and codes that steer a terminal. */
export const onOneLine = (text: string): string => text.replace(/[\p{Cc}\u202a-\u202e\u2066-\u2069]+/gu, ' ');

export const printRecord = (text: string): void => console.log(onOneLine(text));

const PAGE_SIZE = 100;

/** Prints the page of a list that an operator has typed, and says when there is another one. */
export function printPage(typed = '1', read: (slice: Slice) => string[]): void {
  if (!/^[1-9]\d{0,8}$/.test(typed)) throw new Error(`"${typed}" is no page.`);
  const page = Number(typed);
  const records = read({ limit: PAGE_SIZE + 1, offset: (page - 1) * PAGE_SIZE });
  records.slice(0, PAGE_SIZE).forEach(printRecord);
  if (records.length === 0) console.log('Nothing is there.');
  if (records.length > PAGE_SIZE) console.log(`More is on page ${page + 1}.`);
}

export const timeText = (seconds: number): string => new Date(seconds * 1000).toLocaleString('sv-SE').slice(0, 16);
