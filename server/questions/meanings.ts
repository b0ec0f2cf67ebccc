/** What Chinese glosses say, as far as it takes to tell whether two of them may mean the same. */

/** Characters that make words of every kind and say nothing of their meaning. */
const EMPTY_CHARACTERS = new Set('的地得了着子儿者们之等');

/** Characters that say nearly the same as the first of their row, in words that have none in common: 是 and 嗯, 于是 and 所以. */
const KINDRED = new Map(
  ['是嗯', '于所', '去访', '对烦', '且还', '妙糊', '团组', '预景', '争决', '想愿', '吵嘈', '章规'].flatMap((row) =>
    [...row].map((character) => [character, row[0]!] as const),
  ),
);

const kinOf = (character: string): string => KINDRED.get(character) ?? character;

/**
 * What people do and feel, how they and things are, when and how much, by the characters that tell of it. Words of one field may have no
 * character in common (讲述, 说; 马上, 立即), and often make as good a sentence: one moves one's body or stretches it.
 */
const FIELDS = [
  '找寻搜查探抓捕捉逮见看望视察观览瞧盯瞄',
  '动伸展延弯摇晃挥摆活转抖颤弹',
  '沉迷耽热衷埋专注投倾凝贪醉',
  '改变换断戒停止终革新替弃废辞',
  '说讲谈话告诉言语问答喊叫述称呼唤劝',
  '想思考虑念认觉感知懂解理悟记忆忘信疑',
  '喜爱欢乐愉快兴幸恋慕羡满趣笑',
  '悲伤难痛苦恼烦厌恨讨恶怒气悔憾惜怨羞闷寂寞孤哭愁酸',
  '怕恐惧吓险危担忧急慌紧焦怪惊',
  '优秀棒良佳杰聪勤努积极真诚勇敢胆强能贤巧善温柔亲切和气开朗活泼稳',
  '坏差劣糟懒怠粗鲁傲荒谬蠢笨愚狡猾吝啬冷淡任性顽固草率马虎软懦',
  '拿取握持抱提举搬运带送递寄交给予授领接受获得赢夺',
  '放置摆搁丢扔弃投掷抛挂铺贴插装载盛堆',
  '打击敲拍碰撞撕破毁损砸压踢推拉拽按揉捏掐',
  '切割剪削砍刺挖剥剃刮磨',
  '做办作造制建修补整理拾编织缝磨雕安排',
  '洗擦扫刷净清洁抹拭晾晒',
  '吃喝饮食尝咬吞舔嚼含吸',
  '走跑步达离返归赶追逃绕越穿渡爬登飞游乘骑驶逛访',
  '增加扩升涨提添补积累攒膨胀',
  '减缩降落削弱跌衰退松懈淡',
  '买卖付款花费赚支租借贷储存缴销',
  '写录画描抄签填涂',
  '学习练教育培训导指',
  '帮助援救护保守照顾养扶支撑',
  '开始启创立设办举兴',
  '结束完毕终了尽达',
  '生长产萌诞现发',
  '死亡消失灭绝',
  '坐站躺睡休歇留住宿等待',
  '穿戴脱系扣披',
  '集聚收拢汇合',
  '分离散拆隔别',
  '连接结绑捆缠绕粘附',
  '混拌搅溶融化',
  '冷凉寒冻热暖温烫',
  '烧煮烤炸炒焯蒸煎炊燃',
  '快慢速迟早晚迅急缓',
  '美丽漂亮艳华丑俊雅优秀',
  '贵便宜贱廉',
  '干湿潮润淋浸泡',
  '选挑择定决断',
  '赞夸表扬责骂批评训贬嘲讽',
  '许允准禁拒绝否肯同意反对争议论异',
  '斗争战攻抗争竞赛胜败输赢',
  '请求拜托邀约招',
  '骗欺诈瞒隐藏掩盖躲',
  '遵违犯守服从抗',
  '适合配符对应切恰当',
  '顺利畅通圆满',
  '理想满望',
  '泛滥洪涝淹溢',
  '多余过剩度',
  '负责担任分派配份额',
  '累疲困倦乏',
  '奇怪特殊独异常稀罕',
  '明暗亮昏浊清澈',
  '重轻沉浓淡厚薄稠',
  '圆方尖平直斜弯歪曲扭拧',
  '马立即刻瞬迅',
  '久暂终刚先曾早已',
  '常经往偶总再屡频',
  '许概或似像恐',
  '必肯准确',
  '极很非颇相当十更最特格尤',
  '全都皆整',
  '渐慢逐步',
  '但然却',
  '袭侵犯攻',
] as const;

const fieldsOf = new Map<string, number[]>();
for (const [at, field] of FIELDS.entries()) {
  for (const character of field) fieldsOf.set(character, [...(fieldsOf.get(character) ?? []), at]);
}

const NUMERALS = /[〇零一二两三四五六七八九十百千万]+/;

const withoutRemarks = (gloss: string): string => gloss.replace(/（[^（）]*）|\([^()]*\)/g, '');

export interface Meaning {
  /** What it is called, each on its own: 容易 and 简单 of "容易；简单". */
  names: readonly string[];
  /** The characters that carry it. */
  characters: ReadonlySet<string>;
  /** By their places in `FIELDS`. */
  fields: ReadonlySet<number>;
  /** For one of a counted row, the row and the place in it: 星期三 is 三 of 星期#. */
  counted?: { row: string; number: string };
}

/** A gloss gives several names to one meaning. */
export const namesIn = (gloss: string): string[] =>
  withoutRemarks(gloss)
    .split(/[；;，,、]/)
    .map((name) => name.replace(/[的地]$/, ''));

/** The meaning of a word with these glosses, the main one first. */
export function meaningOf(glosses: readonly string[]): Meaning {
  // A particle may be explained by a remark alone.
  const texts = glosses.map((gloss) => (/\p{L}/u.test(withoutRemarks(gloss)) ? withoutRemarks(gloss) : gloss));
  const letters = texts.join('').toLowerCase().match(/\p{L}/gu) ?? [];
  const telling = letters.filter((letter) => !EMPTY_CHARACTERS.has(letter));
  const names = texts.flatMap(namesIn);
  const main = names[0] ?? '';
  const number = NUMERALS.exec(main)?.[0];
  const characters = new Set(telling.length > 0 ? telling : letters);
  return {
    names,
    characters,
    fields: new Set([...characters].flatMap((character) => fieldsOf.get(character) ?? [])),
    ...(number && { counted: { row: main.replace(NUMERALS, '#'), number: number.replace('两', '二') } }),
  };
}

/**
 * Chinese synonyms nearly always have a character in common (高兴, 兴奋; 商量, 商谈). That rules out more pairs than need be, which costs
 * nothing: there are words enough.
 */
export function mayMeanTheSame(one: Meaning, other: Meaning): boolean {
  if (one.counted && one.counted.row === other.counted?.row) return one.counted.number === other.counted.number;
  const kindred = new Set([...other.characters].map(kinOf));
  return [...one.characters].some((character) => kindred.has(kinOf(character)));
}

/** Whether something of a meaning stands among these characters, such as those of a translation. */
export const shows = (characters: ReadonlySet<string>, meaning: Meaning): boolean =>
  [...meaning.characters].some((character) => characters.has(character));

/** Whether both tell of the same kind of doing, feeling or being. */
export const areOfOneField = (one: Meaning, other: Meaning): boolean =>
  [...one.fields].some((field) => other.fields.has(field));
