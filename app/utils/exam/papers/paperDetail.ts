import { practiceApi } from '../../../api/practiceApi';
import { recordOf, recordsOf, textIn } from '../../records/fields';
import { firstNumber } from '../questions/itemFields';
import { sectionLabel } from '../routing/examSections';

export interface PaperOutline {
  examTypeId: string;
  year: string;
  title: string;
  /** Under the server's names, as the builders of addresses read them. */
  subjects: { section_id: number; section_code: string; section_name: string; q_count: number }[];
}

export async function fetchPaperOutline(paperId: string, source: string): Promise<PaperOutline> {
  const detail = recordOf((await practiceApi.paperDetail({ paper_id: paperId })).data);
  const head = recordOf(detail['paper_info'] ?? detail);
  const subjects = recordsOf(detail['sections']).map((section) => ({
    section_id: firstNumber(section['section_id']),
    section_code: textIn(section, 'section_code'),
    section_name: sectionLabel(section, source),
    q_count: firstNumber(section['q_count'], section['question_count']),
  }));
  return {
    examTypeId: textIn(head, 'exam_type_id'),
    year: textIn(head, 'year'),
    title: textIn(head, 'title', 'name'),
    subjects: subjects.filter(({ section_name }) => section_name),
  };
}
