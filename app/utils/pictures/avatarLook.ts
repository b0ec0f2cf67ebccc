/** Avatars look the same on pages and on share posters. */

/** Where the avatar stands in its decorative frame, in parts of the frame's side. */
export const avatarFrameInnerScale = 82 / 148;
export const avatarFrameInnerOffset = 33 / 148;

/** Of the initial that stands in for a picture. */
export const avatarColors = { ground: '#eaf1ed', text: '#47564e' } as const;

/** Stands in for a picture that was not chosen. The mark of the sample learners is no part of their names. */
export const initialOf = (nickname: string): string => [...nickname.replace(/^示例·/, '').trim()][0] ?? '';

/** For who has neither picture nor name. */
export const builtInAvatar = '/static/images/avatar.png';
