export const sectionCodes = ['vocab', 'grammar', 'reading', 'listening', 'cloze', 'translation', 'writing'] as const;
export type SectionCode = (typeof sectionCodes)[number];

const aliases: Readonly<Record<SectionCode, readonly string[]>> = {
  vocab: ['vocabulary', 'word'],
  grammar: ['language'],
  listening: ['listen', 'listening_choice', 'listening_comprehension'],
  reading: ['read'],
  cloze: ['completion', 'language_use', 'language_usage', 'language_application'],
  writing: ['essay'],
  translation: ['translate'],
};

/** Every code by which pages and requests name a section. */
export const sectionKindCodes: ReadonlyMap<string, SectionCode> = new Map(
  sectionCodes.flatMap((section) => [section, ...aliases[section]].map((code) => [code, section] as const)),
);

/** The first that a name holds decides. */
const sectionKindNames: readonly (readonly [RegExp, SectionCode])[] = [
  [/文字|語彙|词汇|單語|単語/, 'vocab'],
  [/文法|语法/, 'grammar'],
  [/聴解|听力|listening/, 'listening'],
  [/読解|阅读/, 'reading'],
  [/完形|语言运用|语言应用|言語運用|cloze/, 'cloze'],
  [/作文|写作|writing|essay/, 'writing'],
  [/翻译|翻譯|日译汉|日译中|日訳中|和文中訳|translation/, 'translation'],
];

const lowered = (value: unknown): string =>
  String(value ?? '')
    .trim()
    .toLowerCase();

/** The section that a code stands for, else the one that a name speaks of; empty when neither tells. */
export function normalizeSectionKind(code: unknown, name?: unknown, family?: unknown): SectionCode | '' {
  const key = lowered(code).replace(/[\s-]+/g, '_');
  if (key === 'language' && ['gaokao', 'kaoyan'].includes(lowered(family))) return 'cloze';
  return sectionKindCodes.get(key) ?? sectionKindNames.find(([words]) => words.test(lowered(name)))?.[1] ?? '';
}
