/*
 * Asks the server for one paper and reduces the answer to an outline of plain texts and numbers.
 * The head fields and the sections are read separately, each value by a reader that settles its
 * type, so callers need not look at the raw answer. Nothing is caught here: a failed request
 * rejects the returned promise.
 */
import type { PaperDetail, PaperInfo } from '../../../../contract/exam/results';
import { practiceApi } from '../../../api/practiceApi';
import type { RequestOptions } from '../../../api/request/request';
import { type FieldsOf, recordOf, recordsOf, textIn } from '../../records/fields';
import { firstNumber } from '../questions/itemFields';
import { sectionLabel } from '../routing/examSections';

export interface PaperOutline {
  examTypeId: string;
  /** Empty outside the JLPT. Papers with one count their problems, all others their questions. */
  level: string;
  year: string;
  title: string;
  totalQ: number;
  totalScore: number;
  durationSec: number;
  hasListening: boolean;
  /** Under the server's names, as the builders of addresses read them. */
  subjects: { section_id: number; section_code: string; section_name: string; q_count: number }[];
}

export async function fetchPaperOutline(
  paperId: string,
  source: string,
  options?: RequestOptions,
): Promise<PaperOutline> {
  const detail = recordOf<PaperDetail>((await practiceApi.paperDetail({ paper_id: paperId }, options)).data);
  // The head is `paper_info`, or the answer itself where that is null or absent, so a nested and a
  // flat answer read alike.
  const head: FieldsOf<PaperInfo, 'name'> = recordOf(detail.paper_info ?? detail);
  const subjects = recordsOf<PaperDetail['sections'][number]>(detail.sections).map((section) => ({
    section_id: firstNumber(section.section_id),
    section_code: textIn(section, 'section_code'),
    section_name: sectionLabel(section, source),
    q_count: firstNumber(section.q_count, section.question_count),
  }));
  // A missing or unreadable number comes out as 0. Sections without a label are dropped, so
  // `subjects` may be shorter than `sections`.
  return {
    examTypeId: textIn(head, 'exam_type_id'),
    level: textIn(head, 'level'),
    year: textIn(head, 'year'),
    title: textIn(head, 'title', 'name'),
    totalQ: firstNumber(head.total_q),
    totalScore: firstNumber(head.total_score),
    durationSec: firstNumber(head.duration_sec),
    hasListening: firstNumber(head.has_listening) > 0,
    subjects: subjects.filter(({ section_name }) => section_name),
  };
}
