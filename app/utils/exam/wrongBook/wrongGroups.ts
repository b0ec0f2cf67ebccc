import { textIn, wordIn } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import { codeOf } from '../questions/itemFields';
import { isSpecialPracticeRecord, practiceSourceLabel, type WrongFields } from './questionTypeLabels';
import { lastWrongDay, specialModuleLabel } from './wrongLabels';

/** One card of the error book: the errors of a paper, or of one module of its drills. */
export interface WrongGroup {
  key: string;
  title: string;
  paperId: number;
  isSpecial: boolean;
  moduleCode: string;
  /** The exam of a module's drills, such as "N4"; empty for a paper. */
  examSet: string;
  /** Of its rows. */
  ids: number[];
  sessionIds: number[];
  /** Of different questions. */
  count: number;
  latest: string;
  learningType: string;
  /** The exam and the level that its title names. */
  tags: string[];
}

export const paperTitleOf = (row: WrongFields): string => wordIn(row, 'paper_title', 'exam');

const moduleNameOf = (row: WrongFields): string => specialModuleLabel(row) || '综合练习';

const examSetOf = (row: WrongFields): string => (isSpecialPracticeRecord(row) ? wordIn(row, 'exam_set') : '');

/** What the card of this row is called. */
export function wrongGroupTitle(row: WrongFields): string {
  if (isSpecialPracticeRecord(row)) return `专项训练 - ${`${examSetOf(row)} ${moduleNameOf(row)}`.trim()}`;
  const [title, year] = [paperTitleOf(row), wordIn(row, 'year')];
  if (title && title !== '真题') return title;
  return year ? `${year} 年真题` : '未归属试卷';
}

function keyOf(row: WrongFields): string {
  const [paperId, sessionId] = [positiveId(row.paper_id), positiveId(row.session_id)];
  if (isSpecialPracticeRecord(row))
    return `special:${examSetOf(row)}:${codeOf(row.special_module_code) || moduleNameOf(row)}`;
  if (paperId) return `paper:${paperId}`;
  if (!/^(?:$|真题$|专项训练(?:$|[\s·-]))/.test(paperTitleOf(row))) return `title:${wrongGroupTitle(row)}`;
  return sessionId ? `session:${sessionId}` : `row:${positiveId(row.id)}`;
}

function questionKeyOf(row: WrongFields): string {
  const itemId = positiveId(row.question_item_id);
  return itemId ? `item:${itemId}` : `${textIn(row, 'question_type', 'type')}:${positiveId(row.qn)}`;
}

function tagsOf(title: string): string[] {
  const system = /JLPT|日本语能力测试|日本語能力試験/i.test(title)
    ? 'JLPT'
    : ['高考', '考研'].find((name) => title.includes(name));
  return [system ?? '', /N[1-5]/i.exec(title)?.[0] ?? ''].filter(Boolean);
}

function groupOf(key: string, rows: WrongFields[]): WrongGroup {
  const first = rows[0]!;
  const title = wrongGroupTitle(first);
  const isSpecial = isSpecialPracticeRecord(first);
  const idsIn = (name: 'id' | 'session_id') => [...new Set(rows.map((row) => positiveId(row[name])))].filter(Boolean);
  return {
    key,
    title,
    // Drills draw from all papers of their exam.
    paperId: isSpecial ? 0 : positiveId(first.paper_id),
    isSpecial,
    moduleCode: codeOf(first.special_module_code),
    examSet: examSetOf(first),
    ids: idsIn('id'),
    sessionIds: idsIn('session_id'),
    count: new Set(rows.map(questionKeyOf)).size,
    latest: rows.map(lastWrongDay).sort().at(-1)!,
    learningType: practiceSourceLabel(first),
    tags: tagsOf(title),
  };
}

/** In the order of their first rows. */
export function groupWrongRecords(rows: readonly WrongFields[]): WrongGroup[] {
  const byKey = new Map<string, WrongFields[]>();
  for (const row of rows) {
    const key = keyOf(row);
    if (!byKey.get(key)?.push(row)) byKey.set(key, [row]);
  }
  return [...byKey].map(([key, grouped]) => groupOf(key, grouped));
}
