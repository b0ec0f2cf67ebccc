export interface PitchMark {
  key: string;
  label: string;
  /** A number of the accent; anything else is a remark. */
  numeric: boolean;
}

const numbersOnly = /^[[\]()（）\d,，、/／|｜\-–—・･\s]+$/;

/** The small marks after a headword that say where its tone falls. */
export function buildPitchMarks(pitch: string): PitchMark[] {
  const text = pitch.trim();
  if (!text) return [];
  const folded = text.replace(/[０-９]/g, (digit) => String.fromCharCode(digit.charCodeAt(0) - 0xfee0));
  const numbers = numbersOnly.test(folded) ? folded.match(/\d+/g) : null;
  if (!numbers) return [{ key: `annotation:${text}`, label: text, numeric: false }];
  return numbers.map((label, at) => ({ key: `pitch:${at}:${label}`, label, numeric: true }));
}
