/** In this order: a word of the first kind is of no other. */
const nounUses = ['自他サ', '自サ', '他サ', 'サ变'];
const objectUses = ['自动词', '他动词'];

/** What a pill says for a part of speech: of all that the textbooks call it, the few words that tell how it is used. */
export function simplifyLearningPos(learningPos: string): string {
  const parts = learningPos
    .split(/[｜|]/)
    .map((part) => part.trim())
    .filter(Boolean);
  const whole = parts.join('｜');
  const head = parts[0] ?? '';

  if (/形容动词|形容動詞|二类形容词|[ナな]形容词/.test(whole)) return '二类形容词';
  if (/名[词詞]/.test(head)) {
    const use = nounUses.find((one) => parts.includes(one));
    return use ? `名词｜${use}` : '名词';
  }
  if (/动词|動詞/.test(head)) {
    const group = parts.find((part) => /[一二三123]类动词/.test(part)) ?? '动词';
    return [group, ...objectUses.filter((one) => parts.includes(one))].join('｜');
  }
  return /形容[词詞]/.test(whole) ? '一类形容词' : head;
}
