import { isKana } from '../../contract/japanese/kana';

/** What may stand behind a number: 本 in 三本, か国語 in 三か国語, 時 in 四時半. */
interface Counted {
  counter: string;
  /** What follows it: 半. */
  rest: string;
}

/** 約三人, 第一話, もう三回. */
const BEFORE_NUMBER = /^(?:約|第|だい|毎|もう|あと)(?=[\d〇一二三四五六七八九十百千万何数])/;
const NUMBER = /^(?:[\d,.〜、]+[百千万億兆]*|[〇一二三四五六七八九十百千万億兆、]+|[何数幾])+/;

/** As they sound before a counter: さん in さんぼん, いっ in いっかい. */
const SPOKEN_NUMBER =
  /^(?:なん|すう|いち|いっ|に|さん|よん|よ|し|ご|ろく|ろっ|なな|しち|はち|はっ|きゅう|く|じゅう|じゅっ|じっ|ひゃく|ひゃっ|びゃく|びゃっ|ぴゃく|ぴゃっ|せん|ぜん|まん|ひと|ふた)+$/;

/** さんぼん, いっぽん, さんがい: behind some numbers counters change their first sound. */
const unvoiced = (kana: string): string =>
  kana.replace(/^[がぎぐげごばびぶべぼぱぴぷぺぽぜぞ]/, (one) => one.normalize('NFD').charAt(0));

/** The counters that a text may have behind its number, the longest first: a caller keeps those that there are. */
export function countersIn(text: string): Counted[] {
  const counted = text.replace(BEFORE_NUMBER, '');
  return isKana(counted) ? inKana(counted) : inWriting(counted);
}

function inWriting(text: string): Counted[] {
  const number = NUMBER.exec(text)?.[0] ?? '';
  if (number === '') return [];
  const behind = text.slice(number.length);
  // 百 itself is what 三百 counts in.
  if (behind === '') return /.[十百千万億兆]$/.test(number) ? [{ counter: number.slice(-1), rest: '' }] : [];
  return Array.from(behind, (_, at) => ({
    counter: behind.slice(0, behind.length - at),
    rest: behind.slice(behind.length - at),
  }));
}

function inKana(text: string): Counted[] {
  const found: Counted[] = [];
  for (let end = text.length; end > 1; end--) {
    for (let start = 1; start < end; start++) {
      if (!SPOKEN_NUMBER.test(text.slice(0, start))) continue;
      const [counter, rest] = [text.slice(start, end), text.slice(end)];
      found.push({ counter, rest });
      if (unvoiced(counter) !== counter) found.push({ counter: unvoiced(counter), rest });
    }
  }
  return found;
}
