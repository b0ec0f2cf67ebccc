/*
 * Turns what a result page knows into finished words, colours and picture paths, so that whoever
 * shows the result has nothing left to decide. The outcome is settled first, and the mascot, the
 * bubble, the cheer and the colour of the score follow from it. Section results become bars with
 * an icon, a bounded percentage and a count. Absent or empty input falls back to defaults or to
 * empty texts.
 */
import { clamp } from '../../../../contract/arithmetic';
import { firstNumber } from '../questions/itemFields';
import { PASS_PERCENT } from './scoreDetail';

/** What a result page hands to the share card. */
export interface ScoreSharePayload {
  title?: string;
  /** Takes the place of the title as the paper's name. */
  shareLine?: string;
  scoreText?: string;
  scoreSuffix?: string;
  passed?: boolean;
  /** Neither passed nor failed, such as essays and translations. */
  unjudged?: boolean;
  passLabel?: string;
  primary?: string;
  /** Without one there is no pass line. */
  fullScore?: number;
  /**
   * Worked out from the full score and the percentage when undefined; a given 0 is kept.
   */
  passScore?: number;
  /**
   * Zero counts as not given, so the default percentage takes over.
   */
  passPct?: number;
  usedText?: string;
  dateText?: string;
  bars?: readonly { name: string; percent: number; right?: number; total?: number }[];
}

export interface SharedBar {
  /** Its name in one line or two. */
  lines: string[];
  icon: string;
  percent: number;
  color: string;
  /** "3 / 5", or empty. */
  count: string;
}

/** Words and colours of a shared result: the preview and the picture both show these. */
export interface SharedScore {
  outcome: 'passed' | 'failed' | 'unjudged';
  primary: string;
  light: string;
  scoreColor: string;
  shareLine: string;
  scoreText: string;
  scoreSuffix: string;
  verdict: string;
  passLine: string;
  times: { icon: string; text: string }[];
  mascot: string;
  bubble: string;
  cheer: { title: string; text: string };
  bars: SharedBar[];
}

const GREEN = '#1BA874';

/**
 * Looked up by the exact string in lower case: "#DC2626" finds nothing here and gets the default
 * tint.
 */
const lightColors: ReadonlyMap<string, string> = new Map(
  Object.entries({
    '#fef2f2': ['#dc2626', '#ef4444'],
    '#eff6ff': ['#2563eb', '#3b82f6'],
    '#f5f3ff': ['#7c3aed', '#6d28d9', '#8b5cf6'],
    '#fff7ed': ['#f97316'],
    '#f0fdfa': ['#0d9488'],
  }).flatMap(([light, primaries]) => primaries.map((primary) => [primary, light] as const)),
);

/**
 * The first match wins, so the order counts: "文字・語彙・文法" gets the language icon before the grammar
 * pattern is tried, and "听写" gets the headphones although it also holds 写.
 */
const iconsByName: readonly (readonly [RegExp, string])[] = [
  [/[听聴]/, 'headphones'],
  [/文字|语汇|語彙|词汇|単[語语]/, 'language'],
  [/[文语語]法|grammar/i, 'file-lines'],
  [/[读読]/, 'book-open'],
  [/写|作文|译|translation/, 'file-lines'],
];

/** The icon of a section in a result, by its name. */
export const iconFor = (name: string): string => iconsByName.find(([words]) => words.test(name))?.[1] ?? 'layers';

/**
 * The mark defaults to a rounded share of the full score: 180 at 60 percent gives 108. It is
 * computed from the two parameters before it, so it must stay behind them.
 */
export const passLineOf = (fullScore: number, percent = PASS_PERCENT, mark = Math.round((fullScore * percent) / 100)) =>
  `合格线：${mark}分（满分${fullScore}分的${percent}%）`;

function pctColor(percent: number): string {
  // The bounds belong to the better colour: 60 is green, 59 and 50 are orange, 49 is red.
  if (percent >= 60) return GREEN;
  return percent >= 50 ? '#FDB02A' : '#EB413D';
}

function barOf({ name, percent: given, right = 0, total }: NonNullable<ScoreSharePayload['bars']>[number]): SharedBar {
  const percent = clamp(firstNumber(given), 0, 100);
  // A name such as "言語知識（文字・語彙）" is parted before the bracket into "言語知識" and "（文字・語彙）". Other
  // names stay in one line, even if they hold brackets.
  const split = /^(言[語语]知[識识])\s*([（(].*[）)])$/.exec(name.trim());
  return {
    lines: split?.slice(1) ?? [name.trim()],
    icon: iconFor(name),
    percent,
    color: pctColor(percent),
    count: total === undefined ? '' : `${right} / ${total}`,
  };
}

const mascots = {
  passed: { picture: 'pass', bubble: '太棒了！\n继续保持～' },
  failed: { picture: 'fail', bubble: '这次没发挥好\n下次一定行！' },
  unjudged: { picture: 'cheer', bubble: '继续加油，\n你一定会更棒！' },
} as const satisfies Record<SharedScore['outcome'], { picture: string; bubble: string }>;

/**
 * The level is empty when the paper's name holds none. The bracket in the words for a pass then
 * disappears, and the words for a fail end without a level.
 */
function cheerOf(outcome: SharedScore['outcome'], level: string): SharedScore['cheer'] {
  if (outcome === 'unjudged') return { title: '练习已完成！', text: '对照参考答案，\n查漏补缺' };
  if (outcome === 'failed')
    return { title: '别灰心，进步就在下一次！', text: `坚持刷题，查漏补缺，\n你一定能通关${level}！` };
  return { title: '恭喜通过，再接再厉！', text: `继续刷题保持手感，\n冲刺更高分${level && `（向 ${level} 进发）`}！` };
}

export function sharedScoreOf(payload: ScoreSharePayload): SharedScore {
  const { passed = false, scoreText = '', scoreSuffix = '', passLabel = '', fullScore, usedText, dateText } = payload;
  // The colour is used for text and as the key to its light tint, and a gradient can serve as
  // neither, so green replaces it.
  const primary = payload.primary && !payload.primary.includes('gradient') ? payload.primary : GREEN;
  // Empty strings are skipped as well as absent ones, hence no nullish operator.
  const paperName = payload.shareLine || payload.title || '日语练习';
  const judged = passed ? 'passed' : 'failed';
  // Being unjudged outranks the passed flag, so an essay is never shown as failed merely because
  // nothing marked it as passed.
  const outcome = payload.unjudged ? 'unjudged' : judged;
  return {
    outcome,
    primary,
    scoreText,
    scoreSuffix,
    light: lightColors.get(primary) ?? '#EAF7F1',
    scoreColor: outcome === 'failed' ? '#EA403C' : primary,
    shareLine: `我在「Varnelo」完成了${paperName}`,
    verdict: passed ? `${passLabel}！` : passLabel,
    passLine: fullScore ? passLineOf(fullScore, payload.passPct || PASS_PERCENT, payload.passScore) : '',
    times: [
      ...(usedText ? [{ icon: 'clock', text: `用时 ${usedText}` }] : []),
      ...(dateText ? [{ icon: 'calendar', text: `考试日期 ${dateText}` }] : []),
    ],
    mascot: `/static/mascot/${mascots[outcome].picture}.png`,
    bubble: mascots[outcome].bubble,
    cheer: cheerOf(outcome, /N[1-5]/i.exec(paperName)?.[0].toUpperCase() ?? ''),
    bars: (payload.bars ?? []).map(barOf),
  };
}
