import { countersIn } from './counted';
import { READY_RESULTS } from './keyIndex';
import { typedTexts } from './keys';
import type { KeyTable } from './keyTable';
import { joined, matchesOf, nothing, type Matches } from './ranking';
import { familiarityAt, isSaying } from './spots';

/** Nobody counts at such length, and each of its letters costs time. */
const LONGEST_PHRASE = 20;

/** Finds the Japanese words for a Chinese text: first those that mean it, then those whose meaning only begins so or has it within. */
export class ChineseSearch {
  constructor(private readonly keys: KeyTable) {}

  /** As many matches as shall be shown, or more. */
  find(typed: string, shown: number): Matches {
    const found = this.#asTyped(typed, shown);
    // Of a crowd only the first ones are at hand.
    if (found.exact > 0 || found.total > READY_RESULTS) return found;
    const measured = this.#measured(typed);
    return measured.total > 0 ? joined([measured, found]) : found;
  }

  /** Words alone, not what is said with them. */
  words(typed: string): number[] {
    const { spots, exact } = this.#asTyped(typed, READY_RESULTS);
    return [...spots.subarray(0, exact)].filter((spot) => !isSaying(spot));
  }

  #asTyped(typed: string, shown: number): Matches {
    let partial = nothing;
    let isBeginning = false;
    for (const text of typedTexts('zh', typed)) {
      const found = this.keys.startingWith('zh', text, shown);
      if (found.exact === 0) {
        if (partial.total === 0) [partial, isBeginning] = [found, this.keys.isBeginning(text, 'zh')];
        continue;
      }
      // 没关 is on its way to 没关系, but 我不懂 says 懂 and not 不懂常识, and 不去 not 不去上学.
      const [first, begun] = [found.spots[0]!, partial.spots[0]!];
      if (isBeginning && !isSaying(begun) && familiarityAt(begun) >= familiarityAt(first)) return partial;
      // 不懂 is about 懂, but 不成 is hardly about 成.
      const isGuess = text.length === 1 && typed.includes(`不${text}`);
      const meant = isGuess ? { ...found, exact: 0 } : found;
      // 太贵 stands in a remark on 手が出ない, but who types it wants 贵.
      return partial.total > 0 && found.total <= READY_RESULTS ? joined([meant, partial]) : meant;
    }
    return partial;
  }

  /** The counter for a Chinese number: 階 for 五楼, 人【にん】 for 三个人. */
  #measured(typed: string): Matches {
    const [text = ''] = typedTexts('zh', typed);
    if (text.length > LONGEST_PHRASE || /[ぁ-ゖ]/.test(text)) return nothing;
    const measures = countersIn(text.replace(/^两/, '二').replace(/^几/, '何')).filter(
      ({ rest }) => rest === '' || this.keys.bestMeant(rest) !== undefined,
    );
    for (const { counter } of measures) {
      const spots = this.keys.measures(counter);
      if (spots.length > 0) return matchesOf(spots);
    }
    return nothing;
  }
}
