/** Where the avatar stands in its decorative frame, in parts of the frame's side: on pages and on share posters alike. */
export const avatarFrameInnerScale = 82 / 148;
export const avatarFrameInnerOffset = 33 / 148;
