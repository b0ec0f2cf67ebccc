import { Type } from 'typebox';

/** Several ids in one text, as "3,12"; empty for none. */
export const IdList = Type.String({ pattern: '^(\\d{1,15}(,\\d{1,15})*)?$', maxLength: 20_000 });

export const idsIn = (list: string): number[] => (list === '' ? [] : list.split(',').map(Number));
