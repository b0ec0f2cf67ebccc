import japaneseForms from 'opencc-js/dict/JPShinjitaiCharacters';
import traditionalForms from 'opencc-js/dict/TSCharacters';
import taiwanWords from 'opencc-js/dict/TWPhrasesRev';

/** "万 萬|与 與": each character with what it becomes. */
const tableOf = (pairs: string): Map<string, string> =>
  new Map(pairs.split('|').map((pair) => pair.split(' ') as [string, string]));

const toTraditional = tableOf(japaneseForms);
const fromTraditional = tableOf(traditionalForms);

/** Japanese forms that do not reach their Chinese one by way of the traditional. */
const shortCuts = tableOf(
  '姉 姐|菓 果|弁 辩|汚 污|戸 户|隣 邻|働 动|窓 窗|予 预|舎 舍|値 值|渋 涩|挙 举|氷 冰|郷 乡|駄 驮|鉱 矿|闘 斗|' +
    // Their older forms are written in neither language.
    '概 概|褒 褒|翻 翻|晃 晃|郎 郎|萌 萌|瓶 瓶|慎 慎|叙 叙|研 研',
);

function simplify(character: string): string {
  const traditional = toTraditional.get(character) ?? character;
  return shortCuts.get(character) ?? fromTraditional.get(traditional) ?? fromTraditional.get(character) ?? traditional;
}

/** 電車 and 电车 both become 电车: learners type a word as they would write it in Chinese. */
export const toSimplified = (text: string): string => text.replace(/[一-鿿]/g, simplify);

const fromTaiwan = new Map([...tableOf(taiwanWords)].map(([word, usual]) => [toSimplified(word), toSimplified(usual)]));
const anyFromTaiwan = new RegExp([...fromTaiwan.keys()].sort((one, other) => other.length - one.length).join('|'), 'g');

/** 滑鼠, as Taiwan calls a mouse, becomes 鼠标. Takes simplified characters. */
export const toMainlandWords = (text: string): string =>
  text.replace(anyFromTaiwan, (word) => fromTaiwan.get(word) ?? word);
