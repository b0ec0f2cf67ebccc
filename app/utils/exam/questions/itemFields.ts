import type { NameIn } from '../../records/fields';
import { textOf } from '../../text/textOf';

/** The first of the values that is a number other than 0, or reads as one. */
export const firstNumber = (...values: unknown[]): number => values.map(Number).find(Boolean) ?? 0;

/** A code as it is compared: without blanks around it, in lower case. */
export const codeOf = (value: unknown): string => textOf(value).trim().toLowerCase();

export const hasField = <Row extends object>(record: Row, name: NameIn<Row>): boolean => Object.hasOwn(record, name);

/** Written answers keep their indent, but nothing invisible at their end. */
export const withoutTrailingBlanks = (text: string): string => text.replace(/[\s\u200b-\u200d]+$/, '');
