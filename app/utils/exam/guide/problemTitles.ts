const YEAR_AND_LEVEL = '(?:[0-9０-９]{4}年?\\s*)?(?:[NＮ][1-5１-５]\\s*)?(?:聴解\\s*)?';
const PROBLEM = `^${YEAR_AND_LEVEL}(?:問題|问题|もんだい)\\s*([0-9０-９]+)`;

const NUMBERED_SET = new RegExp(`(${PROBLEM})\\s+[0-9０-９]+$`, 'i');
const PROBLEM_HEADING = new RegExp(`${PROBLEM}(?:[\\s:：.．、_＿（(]|$)`, 'i');

const codedTitles: ReadonlyMap<string, RegExp> = new Map([
  ['vocabulary', /^vocab[-_ ]?(\d+)$/i],
  ['grammar', /^grammar[-_ ]?(\d+)$/i],
  ['listening', /^listen(?:ing)?[-_ ]?(\d+)$/i],
]);

/** The sets "問題1 2" and "問題1 3" belong to the one problem "問題1". */
export const problemGroupTitle = (setTitle = ''): string => NUMBERED_SET.exec(setTitle.trim())?.[1] ?? setTitle.trim();

/** 0 for a title that names no problem. */
export function problemNumberOf(title: string, logicalSection: string): number {
  const text = title.trim().replace(/[０-９]/g, (digit) => digit.normalize('NFKC'));
  return Number((PROBLEM_HEADING.exec(text) ?? codedTitles.get(logicalSection)?.exec(text))?.[1] ?? 0);
}
