import type { AudioEvents } from './platform';

/** All that a sound tells, for those who listen to everything. */
export const audioEvents = [
  'canplay',
  'play',
  'pause',
  'stop',
  'ended',
  'timeupdate',
  'waiting',
  'seeking',
  'seeked',
  'error',
] as const satisfies readonly (keyof AudioEvents)[];
