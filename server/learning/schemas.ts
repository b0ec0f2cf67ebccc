import { Type } from 'typebox';
import { Id } from '../http/ids';

/** A count, or an id for which 0 means none. */
export const Whole = Type.Integer({ minimum: 0, maximum: Number.MAX_SAFE_INTEGER, default: 0 });

/** Pages send an empty text or 0 for an id that they don't have. */
export const IdOrNone = Type.Optional(Type.Union([Type.Integer({ minimum: 0 }), Type.Literal('')]));

/** The text by which a phone knows its request again when it repeats it. */
export const ClientToken = Type.String({ pattern: '^[A-Za-z0-9_-]{8,64}$' });

export const entryIds = (maxItems: number) => Type.Array(Id, { minItems: 1, maxItems, uniqueItems: true });
