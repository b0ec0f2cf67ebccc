import { readWriting } from '../handwriting/readWriting';
import { soundLength } from '../uploads/soundLength';
import { rowsOfCsv } from '../workbook/own/csvRows';

/** What is done in the workroom. Values go in and come out as copies. */
export const jobs = { readWriting, rowsOfCsv, soundLength };
