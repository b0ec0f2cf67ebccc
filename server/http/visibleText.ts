/** Anything but blanks, control characters and those that draw nothing, such as zero-width spaces and fillers. */
const VISIBLE = /[^\s\p{Cc}\p{Default_Ignorable_Code_Point}\u2800]/u;

export const hasVisibleText = (text: string): boolean => VISIBLE.test(text);
