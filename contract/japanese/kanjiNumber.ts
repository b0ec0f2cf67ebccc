export const KANJI_DIGITS = '〇一二三四五六七八九';

/** 二十 for 20. */
export function kanjiNumber(value: number): string {
  for (const [unit, name] of [
    [100_000_000, '億'],
    [10_000, '万'],
    [1000, '千'],
    [100, '百'],
    [10, '十'],
  ] as const) {
    if (value < unit) continue;
    const count = Math.floor(value / unit);
    const rest = value % unit;
    return (count === 1 && unit < 10_000 ? '' : kanjiNumber(count)) + name + (rest === 0 ? '' : kanjiNumber(rest));
  }
  return KANJI_DIGITS.charAt(value);
}

/** 八月 for 8月, as dictionaries write it. But 10分, 1時 and 18番 only count, and 十分, 一時 and 十八番 say something else. */
export const withNumbersInKanji = (text: string): string =>
  text.replace(/(?<!\d)\d{1,4}(?=[つ一-鿿])(?![分時番])/g, (digits) => kanjiNumber(Number(digits)));
