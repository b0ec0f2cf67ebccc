import { Type } from 'typebox';

/** Names a record. */
export const Id = Type.Integer({ minimum: 1, maximum: Number.MAX_SAFE_INTEGER });

/** As `Id`, where one that names nothing is said to be gone rather than wrong: pages send 0 for one that they could not read. */
export const AnyId = Type.Integer();

/** Several ids in one text, as "3,12"; empty for none. */
export const IdList = Type.String({ pattern: '^(\\d{1,15}(,\\d{1,15})*)?$', maxLength: 20_000 });

export const idsIn = (list: string): number[] => (list === '' ? [] : list.split(',').map(Number));
