import type { House } from './house';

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
export const printRecord = (text: string): void =>
  console.log(text.replace(/[\p{Cc}\u202a-\u202e\u2066-\u2069]+/gu, ' '));

export const timeText = (seconds: number): string => new Date(seconds * 1000).toLocaleString('sv-SE').slice(0, 16);
