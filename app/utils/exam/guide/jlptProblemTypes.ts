/**
 * Maps the numbered problems of each JLPT level to a problem type, and each type to its Chinese
 * instruction. A lookup goes through level, section and problem number to a type, then to the
 * text. Levels share types and some whole lists, so a changed text shows up wherever its type is
 * used.
 */
export const problemTypeInstructions = {
  kanji: '选择单词正确读音',
  spelling: '选择对应词语的正确写法',
  formation: '选择合适的词语构成',
  context: '根据句子语境选择合适的词语',
  synonym: '选择语义相近的表达',
  usage: '选择单词的正确使用例句',
  grammar: '选择填入括号合适的语法',
  order: '还原句子语序，选出★位置合适内容',
  textGrammar: '阅读短文，选择文中空白处合适语法',
  short: '短文阅读：阅读短文，根据文章内容选择答案',
  medium: '中篇阅读：阅读文章，根据文章内容选择答案',
  long: '长文阅读：把握文章结构与内容，选择最合适的答案',
  integrated: '综合理解：对照多篇材料，综合判断并选择答案',
  opinion: '主张理解：理解作者的观点，选择最合适的答案',
  information: '信息检索：从应用文中查找所需信息并选择答案',
  listeningTask: '課題理解 — 听取信息，完成任务选择',
  point: 'ポイント理解 — 抓取对话重点信息',
  gist: '概要理解 — 理解发言整体主旨',
  expression: '発話表現 — 根据场景选择合适的表达',
  response: '即時応答 — 选择合适的应答句',
  listeningIntegrated: '統合理解 — 对比录音信息，综合判断',
} as const;

/**
 * Derived from the texts, so a type named in the tables below without an instruction does not
 * compile.
 */
type ProblemType = keyof typeof problemTypeInstructions;

type ProblemsBySection = Readonly<Record<string, Readonly<Record<number, ProblemType>>>>;

/**
 * Shared by N1 and N2. N3 has a list of its own, because it has both gist and expression and so
 * puts response at 5.
 */
const upperListening = { 1: 'listeningTask', 2: 'point', 3: 'gist', 4: 'response', 5: 'listeningIntegrated' } as const;
const lowerListening = { 1: 'listeningTask', 2: 'point', 3: 'expression', 4: 'response' } as const;
/**
 * Grammar starts again at 1 for N3 to N5, whereas in N1 it goes on from vocabulary, which ends at
 * 4, with 5.
 */
const lowerGrammar = { 1: 'grammar', 2: 'order', 3: 'textGrammar' } as const;
/**
 * Starts at 4 because reading continues the numbering of lowerGrammar, which ends at 3. N3 cannot
 * share it: there 6 is a long text and information moves to 7.
 */
const lowerReading = { 4: 'short', 5: 'medium', 6: 'information' } as const;

/** What 問題 N asks, by level and section. The numbers start anew wherever the level has a new booklet. */
export const jlptProblemTypes: Readonly<Record<string, ProblemsBySection>> = {
  N1: {
    vocabulary: { 1: 'kanji', 2: 'context', 3: 'synonym', 4: 'usage' },
    grammar: { 5: 'grammar', 6: 'order', 7: 'textGrammar' },
    reading: { 8: 'short', 9: 'medium', 10: 'long', 11: 'integrated', 12: 'opinion', 13: 'information' },
    listening: upperListening,
  },
  N2: {
    vocabulary: { 1: 'kanji', 2: 'spelling', 3: 'formation', 4: 'context', 5: 'synonym', 6: 'usage' },
    grammar: { 7: 'grammar', 8: 'order', 9: 'textGrammar' },
    reading: { 10: 'short', 11: 'medium', 12: 'integrated', 13: 'opinion', 14: 'information' },
    listening: upperListening,
  },
  N3: {
    vocabulary: { 1: 'kanji', 2: 'spelling', 3: 'context', 4: 'synonym', 5: 'usage' },
    grammar: lowerGrammar,
    reading: { 4: 'short', 5: 'medium', 6: 'long', 7: 'information' },
    listening: { 1: 'listeningTask', 2: 'point', 3: 'gist', 4: 'expression', 5: 'response' },
  },
  N4: {
    vocabulary: { 1: 'kanji', 2: 'spelling', 3: 'context', 4: 'synonym', 5: 'usage' },
    grammar: lowerGrammar,
    reading: lowerReading,
    listening: lowerListening,
  },
  N5: {
    vocabulary: { 1: 'kanji', 2: 'spelling', 3: 'context', 4: 'synonym' },
    grammar: lowerGrammar,
    reading: lowerReading,
    listening: lowerListening,
  },
};
