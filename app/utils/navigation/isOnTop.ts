import { platform } from '../../../platform/current';

/** An answer that comes after the learner has gone elsewhere must not move the page they are on now. */
export const isOnTop = (page: object): boolean => platform.nav.pages().at(-1)?.state === page;
