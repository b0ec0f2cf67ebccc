import type { Learner } from '../kit/install';

/** The query with which a page shows content, or the way to it: what a new learner must have done before. */
type Query = string | ((learner: Learner) => string | Promise<string>);

/** What every other file of this folder exports as its default: by route, for the pages that need more than their bare address. */
export type Addresses = Record<`pages/${string}`, Query>;
