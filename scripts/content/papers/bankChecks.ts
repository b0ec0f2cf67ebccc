import { examTypeOf } from '../../../contract/exam/examTypes';
import { toHiragana } from '../../../contract/japanese/kana';
import { questionsOf } from '../../../server/exam/bank/question';
import { hasProgram } from '../../programs';
import { createAnalyser } from '../analyser';
import type { Finding } from '../notation';
import type { Compilation } from './compile';
import { type Fault, faultsInto } from './notation';

const MOST_FOR_ONE_KEY = 0.4;
/** Fewer choices than these cannot be spread evenly. */
const CHOICES_TO_SPREAD = 10;

/** What only shows with all papers side by side, and what holds for a paper as a whole. Findings go to their papers. */
export function checkBank(compilations: Compilation[]): void {
  const files = new Map<number, string>();
  const stems = new Map<string, string>();
  const scripts = new Map<string, string>();
  for (const compilation of compilations) {
    const { file, paper, lines, findings } = compilation;
    const fault = faultsInto(findings, file);
    if (files.has(paper.id)) fault(1, `${files.get(paper.id)} has the same id`);
    files.set(paper.id, file);
    checkTitle(compilation, fault);
    checkKeys(compilation, fault);
    checkModelEssays(compilation, fault);

    // The app refuses a drill that holds one sound twice.
    for (const { id, script } of paper.sections.flatMap(({ sets }) => sets).filter((set) => set.script.length > 0)) {
      const words = script.map(({ jp_text }) => jp_text).join('');
      if (scripts.has(words)) fault(lines.get(id)!, `the same script stands in ${scripts.get(words)}`);
      else scripts.set(words, `${file}:${lines.get(id)}`);
    }
    // What is asked in a recording differs, even where the printed line is the same.
    for (const { item } of questionsOf(paper).filter(({ section }) => section.code !== 'listening')) {
      const stem = item.stem.text.replace(/\s/g, '');
      const line = lines.get(item.id)!;
      if (stems.has(stem)) fault(line, `the same stem stands in ${stems.get(stem)}`);
      else stems.set(stem, `${file}:${line}`);
    }
  }
}

/** Lists and the error book read family, level and month out of a paper's name. */
function checkTitle({ paper: { title, exam_type_id, year, month } }: Compilation, fault: Fault): void {
  const { family, level } = examTypeOf(exam_type_id);
  const words = { jlpt: ['JLPT', level, `${month}月`], gaokao: ['高考'], kaoyan: ['考研'], others: [] }[family];
  const missing = [String(year), ...words].filter((word) => !title.includes(word));
  if (title && missing.length > 0) fault(1, `the title must hold ${missing.join(', ')}`);
  if (title.includes('专项训练')) fault(1, 'a title with 专项训练 passes for a drill');
}

function checkKeys({ paper }: Compilation, fault: Fault): void {
  const keys = questionsOf(paper).flatMap(({ item }) => (item.kind === 'choice' ? item.answers : []));
  if (keys.length < CHOICES_TO_SPREAD) return;
  for (const key of new Set(keys)) {
    const count = keys.filter((other) => other === key).length;
    if (count > keys.length * MOST_FOR_ONE_KEY) fault(1, `${key} is the key of ${count} of ${keys.length} questions`);
  }
}

/** A model is as long as its topic asks, as in "80～120字". */
function checkModelEssays({ paper, lines }: Compilation, fault: Fault): void {
  for (const { item } of questionsOf(paper).filter((question) => question.item.kind === 'essay')) {
    const [asked, least, most] = /(\d+)～(\d+)\s*字/.exec(item.stem.text) ?? [];
    const { length } = [...item.answers[0]!.replace(/\s/g, '')];
    if (asked && (length < Number(least) || length > Number(most)))
      fault(lines.get(item.id)!, `the model has ${length} characters, and the topic asks for ${asked}`);
  }
}

/** Warns where the key of a JLPT question on a kanji's reading is not how the analyser reads the underlined word. */
export async function compareReadings(compilations: Compilation[], cacheFile: string): Promise<Finding[]> {
  const asked = compilations.flatMap(({ file, paper, lines }) =>
    questionsOf(paper).flatMap(({ section, set, item }) => {
      const isReading = examTypeOf(paper.exam_type_id).family === 'jlpt' && /^問題1\s/.test(set.title);
      const word = isReading && section.code === 'vocab' && /<u>([^<]+)<\/u>/.exec(item.stem.html)?.[1];
      const key = item.options.find((option) => item.answers.includes(option.key))?.text;
      return word && key ? { file, line: lines.get(item.id)!, word, key } : [];
    }),
  );
  if (!hasProgram('open_jtalk')) {
    console.log('Open JTalk is not installed: the keys of questions on readings were not compared');
    return [];
  }
  const analyse = await createAnalyser(
    asked.map(({ word }) => word),
    cacheFile,
  );
  return asked.flatMap(({ file, line, word, key }): Finding[] => {
    const read = toHiragana(analyse(word).reduce((reading, token) => reading + token.reading, ''));
    const message = `the analyser reads ${word} as ${read}, the key is ${key}`;
    return read === toHiragana(key) ? [] : [{ severity: 'warning', file, line, message }];
  });
}
