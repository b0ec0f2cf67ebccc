export type ExamFamily = 'jlpt' | 'gaokao' | 'kaoyan' | 'others';

export interface ExamType {
  id: number;
  family: ExamFamily;
  /** "N1" to "N5"; empty outside the JLPT. */
  level: string;
  name: string;
}

export const examTypes: readonly ExamType[] = [
  ...[1, 2, 3, 4, 5].map((id): ExamType => ({ id, family: 'jlpt', level: `N${id}`, name: `JLPT N${id}` })),
  { id: 6, family: 'gaokao', level: '', name: '高考日语' },
  { id: 7, family: 'kaoyan', level: '', name: '考研日语' },
  { id: 8, family: 'others', level: '', name: '大学日语四级' },
];

/** What the error book calls an exam: "N4", "高考". */
export const examSetOf = ({ level, name }: ExamType): string => level || name.replace(/日语$/, '');

/** For an id that was stored with a paper or a session. */
export const examTypeOf = (id: number): ExamType => examTypes[id - 1]!;
