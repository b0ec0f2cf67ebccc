const adjective = /形容动词|形容動詞|[一二]类形容词|[ナなイい]形容词|(?:^|[｜/])形容[词詞](?:$|[｜/])/;
const verb = /动词|動詞/;
const noun = /名[词詞]/;

/** Whether the word card has a table of inflections. A noun that a verb is made of has none. */
export function hasInflectionSection(pos: string, learningPos: string): boolean {
  const tags = `${pos.trim()}｜${learningPos.trim()}`;
  return adjective.test(tags) || (verb.test(tags) && !noun.test(tags));
}

/** What the textbooks call the word, beside the dictionary's own `pos`. */
export function splitLearningPosTags(learningPos: string, pos: string): string[] {
  const own = pos.trim().replace(/[(（][^()（）]*[)）]$/, '');
  const tags = learningPos.split(/[｜|]/).map((tag) => tag.trim());
  return [...new Set(tags)].filter((tag) => tag && tag !== own.trim());
}
